/*
 * Holds one photo's settings in a record, so a variant is made with a with-expression and leaves
 * the first instance as it was.
 */
namespace Tesmira.Features;

/// <inheritdoc cref="IPhotoParameter"/>
public sealed record PhotoParameter : IPhotoParameter
{
    public DevPoseParameter? PoseF { get; init; }
    public DevPoseParameter? PoseM { get; init; }
    public Vector3 CameraPosition { get; init; }
    public int ResolutionWidth { get; init; }
    public int ResolutionHeight { get; init; }
    public bool FocusOnHeadY { get; init; }
    public float OffsetFocusingOnHeadY { get; init; }
}
