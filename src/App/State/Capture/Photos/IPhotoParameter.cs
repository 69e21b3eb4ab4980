namespace Tesmira.Features;

/// <summary>An avatar's pose for a photo, the camera's position, and the size of the image.</summary>
public interface IPhotoParameter
{
    /// <summary>For the F001 body. Without a pose the avatar stays as it stands.</summary>
    DevPoseParameter? PoseF { get; }

    /// <summary>For any other body.</summary>
    DevPoseParameter? PoseM { get; }

    /// <summary>Relative to the avatar's feet; the camera looks in the opposite direction to the avatar.</summary>
    Vector3 CameraPosition { get; }

    int ResolutionWidth { get; }
    int ResolutionHeight { get; }

    /// <summary>Measures the camera's height from the head, so that tall and short avatars are framed alike.</summary>
    bool FocusOnHeadY { get; }

    float OffsetFocusingOnHeadY { get; }
}
