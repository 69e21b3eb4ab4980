namespace Tesmira.Avatars;

/// <summary>Where the body's parts should go in this frame. Null for a part that is not tracked.</summary>
public sealed record FullIKMotion
{
    public TransformData? RightHand { get; init; }
    public TransformData? RightElbow { get; init; }
    public TransformData? RightFoot { get; init; }
    public TransformData? RightKnee { get; init; }
    public TransformData? LeftHand { get; init; }
    public TransformData? LeftElbow { get; init; }
    public TransformData? LeftFoot { get; init; }
    public TransformData? LeftKnee { get; init; }
    public TransformData? Head { get; init; }
    public TransformData? Chest { get; init; }
    public TransformData? Pelvis { get; init; }
    public FingerMotion? LeftFinger { get; init; }
    public FingerMotion? RightFinger { get; init; }

    /// <summary>Whether any part but the fingers is tracked.</summary>
    public bool IsValid => GetAllTransformData().Any(part => part is not null);

    /// <summary>The eleven parts other than the fingers, from the right hand to the pelvis.</summary>
    public TransformData?[] GetAllTransformData() =>
        [RightHand, RightElbow, RightFoot, RightKnee, LeftHand, LeftElbow, LeftFoot, LeftKnee, Head, Chest, Pelvis];
}

public readonly record struct FullIKTrackingInfo(bool IsLeftHandTracking, bool IsRightHandTracking);
