namespace Tesmira.Worlds;

public enum WorldCameraMode
{
    /// <summary>Third person: the camera circles the avatar.</summary>
    Tps,

    /// <summary>First person: it sees what the avatar sees.</summary>
    Fps,
}

/// <summary>Where a member's camera is, relative to their avatar.</summary>
/// <param name="LookAtOffset">From the pivot, along the world's axes. In first person only its height counts.</param>
/// <param name="Angle">Pitch and yaw, in degrees.</param>
/// <param name="LookAtPositionOrigin">A pivot in place of the avatar.</param>
public readonly record struct WorldCameraParameter(
    WorldCameraMode Mode,
    float Radius,
    Vector3 LookAtOffset,
    Vector2 Angle,
    WorldCameraLookAtPositionOrigin? LookAtPositionOrigin = null
);

public sealed record WorldCameraLookAtPositionOrigin(Vector3 Up, Vector3 Position);

/// <summary>A scene's own limits for the camera. With them, field of view and near plane follow the zoom.</summary>
public sealed class WorldCameraClampData
{
    [Authored]
    public MinMaxData XClampData { get; set; }

    [Authored]
    public MinMaxData YClampData { get; set; }

    /// <summary>Its maximum is also that of the radius.</summary>
    [Authored]
    public MinMaxData ZClampData { get; set; }

    [Authored]
    public MinMaxData XAngleClampData { get; set; }

    [Authored]
    public MinMaxData YAngleClampData { get; set; }

    /// <summary>Where there is room, the camera stays beyond this Z, as before a wall.</summary>
    [Authored]
    public float MinCameraZ { get; set; } = float.NegativeInfinity;

    /// <summary>And this near to the middle, as between side walls.</summary>
    [Authored]
    public float MaxCameraX { get; set; } = float.PositiveInfinity;

    [Authored]
    public MinMaxData FovClampData { get; set; }

    [Authored]
    public MinMaxData NearClipClampData { get; set; }

    public readonly record struct MinMaxData([property: Authored] float ClampMin, [property: Authored] float ClampMax)
    {
        public float Clamp(float value) => value < ClampMin ? ClampMin : Math.Min(value, ClampMax);

        /// <summary>The same for a direction in degrees, whichever number names it: -90 is 270.</summary>
        public float ClampAngle(float degrees)
        {
            var middle = (ClampMin + ClampMax) / 2;
            return Clamp(middle + Rotations.Difference(middle, degrees));
        }
    }
}
