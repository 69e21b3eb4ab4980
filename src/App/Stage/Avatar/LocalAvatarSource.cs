namespace Tesmira.Features;

/// <summary>The signed-in user as the one behind an avatar.</summary>
public sealed class LocalAvatarSource : Component, IAvatarSource
{
    [Authored]
    private readonly IdleFace _idleFace = null!;

    [Authored]
    private readonly CameraZoomer _cameraZoomer = null!;

    [Inject]
    private readonly LiveService _liveService = null!;

    public ReadOnlyReactiveProperty<float> AvatarRotationY => _cameraZoomer.AvatarRotationY;
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion => _idleFace.Motion;

    public void ResetParameter() => ResetRotation();

    public void ResetRotation() => _cameraZoomer.ResetAvatarRotationY();

    protected override void OnStart() => _liveService.LoudnessMeterPercentage.Subscribe(percentage => _idleFace.Speak(percentage / 100f)).AddTo(this);
}
