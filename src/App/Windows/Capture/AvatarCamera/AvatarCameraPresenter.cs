/*
 * Leads the user through the steps Init, Background, Avatar, Edit and Close, which are held in
 * AvatarCameraService.State. OnStart registers the handlers once, and most of them act only in the
 * state they are meant for. Begin, run when the avatar exists, picks up a background put aside
 * earlier or goes to the camera or the scene. Enter switches the step and sets the buttons to
 * match. Loading takes time, so the async methods look at the state again after waiting and
 * destroy a picture that has come too late.
 */
namespace Tesmira.Features;

/// <summary>Takes two photos: a background from the camera or the album, then the avatar in front of it. The host combines them.</summary>
public sealed class AvatarCameraPresenter : AbstractPresenter
{
    private const string FeedbackShutterSoundType = "shutter";
    /// <summary>
    /// The photo's width, and the upper limit of its height.
    /// </summary>
    private const int AvatarRenderTextureResolution = 2048;
    private const string SceneWithoutCamera = $"{MyResources.Root}Textures/Background/Background/Bg0005_Blossom0001.png";

    [Authored]
    private readonly Button _backButton;

    [Authored]
    private readonly Button _closeButton;

    [Authored]
    private readonly Button _shutterButton;

    [Authored]
    private readonly Button _useImageButton;

    [Authored]
    private readonly Button _useCameraButton;

    [Authored]
    private readonly Button _toggleCameraButton;

    [Authored]
    private readonly TextGraphic _hintText;

    /// <summary>Blocks touches on the stage while no avatar is visible.</summary>
    [Authored]
    private readonly SceneObject _touchBlock;

    [Authored]
    private readonly Backdrop _backdrop;

    [Authored]
    private readonly Camera _avatarRenderCamera;

    [Inject]
    private readonly WebCam _webCam;

    [Inject]
    private readonly INativeInterfaceOutput _output;

    [Inject]
    private readonly NativeEventInputBroadcaster _input;

    [Inject]
    private readonly NetworkImageRepository _images;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly IScreenService _screenService;

    [Inject]
    private readonly AvatarCameraService _avatarCameraService;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly AppLifecycleService _lifecycle;

    [Inject]
    private readonly AvatarEmoteControllerHolder _emotes;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    private CancellationTokenSource? _posing;
    /// <summary>
    /// Owned here and destroyed by SetBackground when replaced. While it is null, the backdrop
    /// shows the camera's picture.
    /// </summary>
    private ImageTexture? _background;

    /// <summary>Whether the user photographs the background. Otherwise the avatar begins in front of a scene.</summary>
    private bool _usesCamera;

    /// <summary>Where the background is from, as reported to the host: "camera", "album" or "none".</summary>
    private string _resource = "none";

    private AvatarCameraState State
    {
        get => _avatarCameraService.State.Value;
        set => _avatarCameraService.State.Value = value;
    }

    /// <summary>
    /// Asked when the album is opened, when its answer arrives and again when the picture is
    /// loaded, since the user may have moved on in between.
    /// </summary>
    private bool CanPickImage => State == AvatarCameraState.Background || (State == AvatarCameraState.Avatar && !_usesCamera);

    protected override void OnStart()
    {
        // A function and not a value, so a later change of _background needs no further call.
        _backdrop.Source = () => _background != null ? (_background, false) : (_webCam.Texture, _webCam.IsFrontFacing);
        var backKey = BackKeyHelper.PressesFor(_backButton).Merge(BackKeyHelper.PressesFor(_closeButton)).FirstOfFrame();
        // Both buttons and the key do the same. Back chooses the step by State and _usesCamera,
        // not by what was pressed.
        Observable.Merge(_backButton.Clicked, _closeButton.Clicked, backKey).Subscribe(_ => Back()).AddTo(this);
        In(AvatarCameraState.Avatar, _useCameraButton.Clicked, _ => GoToShootBackground());
        In(AvatarCameraState.Background, _toggleCameraButton.Clicked, _ => _webCam.Play(!_webCam.IsFrontFacing));
        In(AvatarCameraState.Background, App.CameraDevices.Failed, _ => GoOnWithoutCamera());
        _useImageButton.Clicked.Where(_ => CanPickImage).Subscribe(_ => _output.SendEvent(NativeEventOutput.MakeAlbumPickerOpenEvent())).AddTo(this);
        _input.NativeEventInputAlbumPicker.Where(_ => CanPickImage).Subscribe(input => UsePickedAsync(input).Forget()).AddTo(this);
        In(AvatarCameraState.Edit, _input.NativeEventInputAvatarCamera, OnEditorClosed);
        _shutterButton.Clicked.Subscribe(_ => OnClickShutter()).AddTo(this);
        // Goes through the button's own Click, so the keys obey the same conditions as a touch.
        // Holding Space down takes one photo, as repeats are left out.
        App.Input.Keys.Where(static press => press is { Key: Key.Space, Repeated: false } && !App.Ui.TookKey)
            .AsUnitObservable()
            .Merge(BackKeyHelper.FreeReturns)
            .Where(_ => _shutterButton.CanInteract && _shutterButton.Owner.IsInReach())
            .Subscribe(_ => _shutterButton.Click())
            .AddTo(this);

        // Blocks the stage until Begin. The shutter is already visible, but OnClickShutter does
        // nothing in this state.
        Enter(AvatarCameraState.Init, "");
        // Begin uses the emote controller and adds subscriptions, so it waits for the avatar and
        // must run just once.
        _avatarService.LocalAvatarOnceConstructed.Where(static isConstructed => isConstructed).Take(1).Subscribe(_ => Begin()).AddTo(this);
        App.UnsavedWork.ReportStep(PutBackgroundAside).AddTo(this);
    }

    protected override void OnDestroy()
    {
        // Set first, so that work still loading finds another state and drops its result.
        State = AvatarCameraState.Close;
        CancellationTokenSourceHelper.SafeRelease(ref _posing);
        _webCam.Dispose();
        // Destroys the background, unless PutBackgroundAside has taken it out of the field.
        SetBackground(null, "none");
    }

    /// <summary>
    /// The state is compared when an event arrives, not when this is called, so a handler
    /// registered once works each time its step comes round.
    /// </summary>
    private void In<T>(AvatarCameraState state, Observable<T> events, Action<T> handle) =>
        events.Where(_ => State == state).Subscribe(handle).AddTo(this);

    /// <summary>
    /// Set _usesCamera before calling this, because the buttons depend on it. A held pose ends with
    /// the step in which it was struck.
    /// </summary>
    private void Enter(AvatarCameraState state, string hintLabel)
    {
        // Comes before the buttons, since CanPickImage reads it.
        State = state;
        CancellationTokenSourceHelper.SafeRelease(ref _posing);
        var hasBackground = state is AvatarCameraState.Avatar or AvatarCameraState.Edit;
        _hintText.Text = hintLabel == "" ? "" : Localizer.GetString(hintLabel);
        _hintText.Owner.Parent!.Active = hintLabel != "";
        // Back is shown where an earlier step exists, and Close otherwise. With the camera,
        // Background leads back to the scene unless the camera sees the surroundings. The
        // condition has to agree with Back().
        _backButton.Owner.Active = _usesCamera && (hasBackground || !_webCam.SeesSurroundings);
        _closeButton.Owner.Active = !_backButton.Owner.Active;
        _touchBlock.Active = !hasBackground;
        _useImageButton.Owner.Active = CanPickImage;
        _useCameraButton.Owner.Active = state == AvatarCameraState.Avatar && !_usesCamera && _webCam.CanPlay;
        _shutterButton.Owner.Active = state != AvatarCameraState.Edit;
        _toggleCameraButton.Owner.Active = !hasBackground && _webCam.CanToggleCamera();
        // While the host shows its editor, the back key is the host's.
        _backButton.Interactable = state != AvatarCameraState.Edit;
        _closeButton.Interactable = _backButton.Interactable;
    }

    private void Begin()
    {
        In(AvatarCameraState.Avatar, _emotes.Controller!.OnExecuteEmote, emote => Pose(emote.AvatarEmoteContainer));
        In(AvatarCameraState.Avatar, _emotes.Controller!.OnCanceled, _ => CancellationTokenSourceHelper.SafeRelease(ref _posing));
        // The pattern fails only for null, which means that nothing was put aside.
        if (App.UnsavedWork.TakeUp<PhotoBackground>() is not var (background, resource))
        {
            // Nobody's face should be in a photo of their avatar unless they want it there.
            if (_webCam.SeesSurroundings)
                GoToShootBackground();
            else
                GoToSceneAsync().Forget();
            return;
        }
        // PutBackgroundAside keeps a picture only in camera mode, so that mode is restored with
        // it, before GoToShootAvatar sets the buttons.
        _usesCamera = true;
        SetBackground(background, resource);
        GoToShootAvatar();
    }

    /// <summary>It outlasts the window. A picked picture is remembered anyway.</summary>
    private PhotoBackground? PutBackgroundAside()
    {
        if (!_usesCamera || _background == null)
            return null;
        var shown = _background;
        // The backdrop may still be drawn before the window goes, and the field is about to be
        // null, so it gets the picture directly.
        _backdrop.Source = () => (shown, false);
        // Hands over ownership: OnDestroy would otherwise destroy the picture that the record
        // carries.
        _background = null;
        return new PhotoBackground(shown, _resource);
    }

    private void GoToShootBackground()
    {
        // Without a background, the backdrop turns to the camera again.
        SetBackground(null, "none");
        if (!_webCam.CanPlay)
        {
            GoToSceneAsync().Forget();
            return;
        }
        _usesCamera = true;
        Enter(AvatarCameraState.Background, Label.AvatarCameraShootBackground);
        _webCam.Play(_webCam.IsFrontFacing);
    }

    private void GoOnWithoutCamera()
    {
        // Or "Use the camera" would seem to do nothing.
        _deviceUtil.ShowToast(Localizer.GetString(Label.HostCameraFailed), ToastStyle.pink);
        GoToSceneAsync().Forget();
    }

    private async Task GoToSceneAsync()
    {
        _webCam.Stop();
        // Makes CanPickImage hold in Avatar as well, so the user can swap the scene for a picture
        // later on.
        _usesCamera = false;
        Enter(AvatarCameraState.Background, "");
        var picked = _avatarCameraService.PickedBackground;
        // False means that the picture couldn't be loaded or came too late. The scene is then
        // loaded in either case, and the check below sorts out the second.
        if (picked != "" && await TryUseImageAsync(picked))
            return;
        var scene = await PutBeforeSceneAsync(null);
        // The user may have picked a picture or closed the window during loading. A scene set now
        // would replace their choice.
        if (State != AvatarCameraState.Background)
        {
            scene?.Destroy();
            return;
        }
        // Stays in Background, where the album can still be opened, and asks for a picture.
        if (scene == null)
        {
            Enter(AvatarCameraState.Background, Label.AvatarCameraPickInstead);
            return;
        }
        SetBackground(scene, "none");
        GoToShootAvatar();
    }

    /// <summary>Where a picture is transparent, such as a sticker, the scene shows. Returns the picture as it is if the scene can't be loaded.</summary>
    private async Task<ImageTexture?> PutBeforeSceneAsync(ImageTexture? picture)
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        var scene = await MyResources.LoadAssetBundleAsync<Texture>(SceneWithoutCamera, unLoader, Lifetime);
        if (scene == null)
            return picture;
        // The result has the picture's size, or the scene's if there is no picture: 800 by 600
        // stays 800 by 600, with the scene cropped to fill it.
        using var joined = new Collage(picture?.Width ?? scene.Width, picture?.Height ?? scene.Height);
        joined.DrawCropped(scene);
        joined.DrawStretched(picture);
        // The picture passes into this method's hands. The caller must go on with the returned
        // texture, not with the one it gave.
        picture?.Destroy();
        return joined.Read();
    }

    private void GoToShootAvatar()
    {
        _webCam.Stop();
        // Must precede the call below. The state emits its current value on subscription, so any
        // state but Avatar would end the particular screen at once.
        Enter(AvatarCameraState.Avatar, Label.AvatarCameraShootAvatar);
        _screenService.SetCurrentParticularScreen(
            ParticularScreenType.AvatarCameraShoot,
            _avatarCameraService.State.Where(static state => state != AvatarCameraState.Avatar).AsUnitObservable().Merge(_lifecycle.OnClosing)
        );
    }

    private void Pose(AvatarEmoteContainer emote)
    {
        // One token for all the avatars, so cancelling the emote or changing the step ends their
        // poses together.
        var end = CancellationTokenSourceHelper.Recreate(ref _posing);
        foreach (var avatar in App.Scene.GetAll<AvatarModerator>().Where(static avatar => avatar.AvatarType == AvatarType.Local).ToList())
            HeldPose.Play(avatar, emote, end);
    }

    /// <summary>
    /// Edit leads to Avatar, and Avatar to Background in camera mode. Without the camera there is
    /// no step before Avatar, so it closes. Once the state is Close, further presses do nothing.
    /// </summary>
    private void Back()
    {
        if (State == AvatarCameraState.Edit)
            GoToShootAvatar();
        else if (State == AvatarCameraState.Avatar && _usesCamera)
            GoToShootBackground();
        else if (State == AvatarCameraState.Background && _usesCamera && !_webCam.SeesSurroundings)
            GoToSceneAsync().Forget();
        else if (State != AvatarCameraState.Close)
            Close();
    }

    private void Close()
    {
        _webCam.Stop();
        // Set before navigating, so that a second press of Back can't start another transition.
        State = AvatarCameraState.Close;
        if (AvatarCameraLaunchOption.MatchType(_appDataHolder.LaunchOption))
            Router.GoToVantorCloseState(startFromDownload: false);
        else
            Router.Transition(WindowType.Home);
    }

    private void OnEditorClosed(NativeEventInput input)
    {
        if (input.EventAction == NativeEventInput.Action.Finish)
            Close();
        else if (input.EventAction == NativeEventInput.Action.Retake)
            Back();
    }

    private void OnClickShutter()
    {
        if (State == AvatarCameraState.Avatar)
            ShootAvatarAsync().Forget();
        else if (State == AvatarCameraState.Background && _webCam.ShootPhoto() is { } photo)
        {
            _output.SendEvent(NativeEventOutput.MakeFeedbackSoundEvent(FeedbackShutterSoundType));
            SetBackground(photo, "camera");
            GoToShootAvatar();
        }
    }

    private async Task UsePickedAsync(NativeEventInput input)
    {
        if (input.EventAction != NativeEventInput.Action.Select || input.Param.GetValueOrDefault("url") is not string url)
            return;
        // The url is remembered only after the picture has been used, so GoToSceneAsync doesn't
        // begin with one that failed.
        if (await TryUseImageAsync(url))
            _avatarCameraService.PickedBackground = url;
    }

    private async Task<bool> TryUseImageAsync(string url)
    {
        if (await _images.GetImageAsync(url, Lifetime) is not { Ok: true, Result: var image })
            return false;
        var background = await PutBeforeSceneAsync(image);
        // Two loads have passed since the call. If the user has gone to the camera, the editor or
        // out of the window, the picture is destroyed. It can't be null here, as an image was
        // given to PutBeforeSceneAsync.
        if (!CanPickImage)
        {
            background!.Destroy();
            return false;
        }
        SetBackground(background, "album");
        GoToShootAvatar();
        return true;
    }

    private async Task ShootAvatarAsync()
    {
        await OpenEyes.WaitAsync(Lifetime);
        // The wait for open eyes leaves time to go back or close, so the state is checked again
        // before the photo.
        if (State != AvatarCameraState.Avatar || App.Scene.MainCamera is not { } main)
            return;
        var camera = _avatarRenderCamera;
        // Taking over the main camera's place and lens makes the photo match what the user sees.
        camera.Owner.Position = main.Owner.Position;
        camera.Owner.Rotation = main.Owner.Rotation;
        camera.FieldOfView = main.FieldOfView;
        camera.LensShift = main.LensShift;
        // Follows the screen's shape up to a square: 1920 by 1080 gives 2048 by 1152, while 1080
        // by 2340 would give a height of 4437 and is cut to 2048.
        var height = Math.Min(AvatarRenderTextureResolution, AvatarRenderTextureResolution * App.Screen.Height / App.Screen.Width);
        var avatar = new RenderTarget(AvatarRenderTextureResolution, height, depthBits: 24);
        App.Graphics.Draw(camera, avatar);
        ScreenshotDebugUI.SetTexture(_background);
        ScreenshotDebugUI.SetTexture(avatar);

        _output.SendEvent(NativeEventUserEventLog.MakeSelectContentAvatarCameraEdit());
        // Before the texture is sent, because the editor's answer is accepted in Edit alone.
        Enter(AvatarCameraState.Edit, "");
        _output.SendTexture(TextureEventOutput.MakeAvatarCameraEdit(_resource, shouldFlipVertical: false, avatar, _background));
        // Only the avatar's picture goes. The background is kept for a retake.
        avatar.Destroy();
    }

    /// <summary>
    /// Takes ownership of the new picture and destroys the old one, so don't pass the one already
    /// held.
    /// </summary>
    private void SetBackground(ImageTexture? background, string resource)
    {
        if (_background != null)
            _background.Destroy();
        _background = background;
        _resource = resource;
    }

    /// <param name="Resource">Where the picture is from, as reported to the host.</param>
    private sealed record PhotoBackground(ImageTexture Picture, string Resource);
}
