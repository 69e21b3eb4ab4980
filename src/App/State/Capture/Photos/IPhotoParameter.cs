namespace Tesmira.Features;

/// <summary>How an avatar stands for a photo, and from where it is taken.</summary>
public interface IPhotoParameter
{
    /// <summary>For the F001 body. Without a pose the avatar stays as it stands.</summary>
    DevPoseParameter? PoseF { get; }

    /// <summary>For any other body.</summary>
    DevPoseParameter? PoseM { get; }

    /// <summary>Relative to the avatar's feet; the camera looks straight back.</summary>
    Vector3 CameraPosition { get; }

    int ResolutionWidth { get; }
    int ResolutionHeight { get; }

    /// <summary>Counts the camera's height from the head, so that tall and short avatars are framed alike.</summary>
    bool FocusOnHeadY { get; }

    float OffsetFocusingOnHeadY { get; }
}
