/*
 * Holds the tuning values of a game's camera as a data asset, with defaults in the initialisers.
 * Private setters keep other classes from changing them at run time.
 */
namespace Tesmira.Features;

/// <summary>The limits of a game's camera, in metres and degrees.</summary>
public sealed class MultiGameCameraParam : DataAsset
{
    [Authored]
    public float CameraSensitive { get; private set; } = 0.3f;

    [Authored]
    public float PinchJudge { get; private set; } = 0.01f;

    [Authored]
    public float MoveJudge { get; private set; } = 0.1f;

    [Authored]
    public float NearZ { get; private set; } = 0.2f;

    /// <summary>
    /// By default less than NearZ: z falls from 0.2 to -3.2 as the camera moves back, so this is
    /// the lower bound when clamping.
    /// </summary>
    [Authored]
    public float FarZ { get; private set; } = -3.2f;

    [Authored]
    public float TopY { get; private set; } = 1.9f;

    [Authored]
    public float MiddleY { get; private set; } = 1.3f;

    [Authored]
    public float BottomY { get; private set; } = 0.7f;

    [Authored]
    public float DefaultX { get; private set; }

    [Authored]
    public float LeftX { get; private set; } = -0.3f;

    [Authored]
    public float RightX { get; private set; } = 0.3f;

    [Authored]
    public float MaxRotX { get; private set; } = 30;

    [Authored]
    public float MinRotX { get; private set; } = -20;

    /// <summary>
    /// With the minimum of -175 this spans 350 degrees, leaving a gap of 10.
    /// </summary>
    [Authored]
    public float MaxAvatarRotY { get; private set; } = 175;

    [Authored]
    public float MinAvatarRotY { get; private set; } = -175;

    [Authored]
    public float M001OffsetY { get; private set; } = 0.1f;

    [Authored]
    public float AvatarZ { get; private set; } = 1.4f;
}
