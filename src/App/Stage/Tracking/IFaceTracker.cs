namespace Tesmira.Features;

/// <summary>Follows the user's face. It is set up once, started and stopped at will, and torn down once.</summary>
public interface IFaceTracker
{
    /// <summary>The samples. The initial value is a placeholder, not a sample.</summary>
    ReadOnlyReactiveProperty<TrackingFace> TrackingFace { get; }

    string TrackingSystemName { get; }

    void Setup();

    void TearDown();

    /// <summary>Opens the camera; a second call does no harm.</summary>
    void StartTracking(FaceTrackingOption option);

    /// <summary>Closes the camera.</summary>
    void StopTracking();
}

/// <summary>A face tracker that follows arms and fingers too.</summary>
public interface IHolisticTracker
{
    ReadOnlyReactiveProperty<FullIKMotion?> TrackingFullIK { get; }

    /// <summary>Sets the object that gets the solvers, and the avatar whose bones they solve for.</summary>
    void SetTargetAvatar(SceneObject solverParent, Animator avatarAnimator);
}

public readonly record struct FaceTrackingOption(int PreferredVideoFramesPerSecond);

/// <summary>Whether the host's tracker may recalibrate the neutral pose to how the user rests. It is off on air and while the user poses.</summary>
public sealed class FaceAutoAdjustSetting
{
    public ReactiveProperty<bool> Enable { get; } = new();
}
