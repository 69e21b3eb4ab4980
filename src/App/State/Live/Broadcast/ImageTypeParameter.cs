namespace Tesmira.Features;

/// <summary>The photo that the host shows with the results of a live.</summary>
public sealed class LiveResultsImageTypeParameter : ImageTypeParameter;

/// <summary>A photo of a player that a live game shows.</summary>
public sealed class LiveGameImageTypeParameter : ImageTypeParameter;

/// <summary>How photos of one kind are taken.</summary>
public abstract class ImageTypeParameter : DataAsset, IPhotoParameter
{
    [Authored]
    public int Id { get; set; }

    [Authored]
    public DevPoseParameter? PoseF { get; set; }

    [Authored]
    public DevPoseParameter? PoseM { get; set; }

    [Authored]
    public Vector3 CameraPosition { get; set; }

    [Authored]
    public int ResolutionWidth { get; set; }

    [Authored]
    public int ResolutionHeight { get; set; }

    [Authored]
    public bool FocusOnHeadY { get; set; }

    [Authored]
    public float OffsetFocusingOnHeadY { get; set; }
}
