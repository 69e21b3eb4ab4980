namespace Tesmira.Worlds;

/// <summary>Counts down, takes a photo and displays it, again and again. The host keeps a copy for the user who poses for it.</summary>
public sealed class WorldPhotoSpotCamera : Component
{
    private const float LastMomentSeconds = 0.3f;

    /// <summary>From the user's camera to the count-down, when they face the photo camera. From nearer, it would fill the picture.</summary>
    private const float CountDistance = 5;

    /// <summary>Leave it disabled: it draws for the photo only.</summary>
    [Authored]
    private readonly Camera _targetCamera;

    /// <summary>Shows the photo as its main texture. It may be inactive until there is one.</summary>
    [Authored]
    private readonly Renderer _rendererTarget;

    /// <summary>Stands on the board until the first photo.</summary>
    [Authored]
    private readonly SceneObject? _placeholder;

    /// <summary>In pixels.</summary>
    [Authored]
    private readonly Vector2 _photoSize = new(512, 384);

    [Authored]
    private readonly TextGraphic? _countDownText;

    [Authored]
    private readonly int _countSeconds = 5;

    [Authored]
    private readonly int _captureInterval = 10;

    /// <summary>The count-down ends at 0, not at 1.</summary>
    [Authored]
    private readonly bool _isCountZero;

    [Inject]
    private readonly WorldAvatarManager _avatarManager;

    [Inject]
    private readonly INativeInterfaceOutput _host;

    private RenderTarget? _photo;
    private CancellationTokenSource? _loop;

    protected override void OnEnable() => CaptureLoopAsync(CancellationTokenSourceHelper.Recreate(ref _loop)).Forget();

    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _loop);

    protected override void OnLate()
    {
        if (_countDownText != null && App.Scene.MainCamera is { Owner: var eye })
            _countDownText.Owner.LocalScale = Math.Min(1, Vector3.Distance(eye.Position, Owner.Position) / CountDistance) * Vector3.One;
    }

    protected override void OnDestroy()
    {
        if (_photo != null)
            _photo.Destroy();
    }

    private async Task CaptureLoopAsync(CancellationToken cancel)
    {
        while (true)
        {
            for (var count = _countSeconds; count >= (_isCountZero ? 0 : 1); count--)
            {
                ShowCount($"{count}");
                await App.Frame.Delay(1, cancel);
            }
            ShowCount("");
            await App.Frame.Delay(_isCountZero ? 0 : LastMomentSeconds, cancel);
            await App.Frame.Next(Stage.EndOfFrame, cancel);
            if (_photo == null)
                _photo = new RenderTarget((int)_photoSize.X, (int)_photoSize.Y, depthBits: 24);
            App.Graphics.Draw(_targetCamera, _photo);
            _rendererTarget.OwnValues().Set("_MainTex", _photo);
            _rendererTarget.Owner.Active = true;
            if (_placeholder != null)
                _placeholder.Active = false;
            if (_avatarManager.FindMyAvatar()?.WorldPlayer.PhotoPose?.Camera == Owner)
                _host.SendTexture(TextureEventOutput.MakeWorldPhoto(_photo));
            await App.Frame.Delay(_captureInterval, cancel);
        }
    }

    private void ShowCount(string count)
    {
        if (_countDownText != null)
        {
            _countDownText.Text = count;
            _countDownText.Owner.Active = count != "";
        }
    }
}
