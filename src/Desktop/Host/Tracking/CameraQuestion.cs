namespace Tesmira.Desktop;

/// <summary>Asks the user whether the camera may be used: by itself once, when their avatar first shows, and whenever the view requests it.</summary>
internal sealed class CameraQuestion : HostScreen
{
    /// <summary>Delay before the user is told that there is no camera, so that this doesn't disturb the avatar's greeting.</summary>
    private static readonly TimeSpan NoCameraNoticeDelay = TimeSpan.FromSeconds(5.5);

    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    /// <summary>The pending notice that there is no camera. If the user leaves Home before it appears, it appears the next time.</summary>
    private readonly SerialDisposable _notice = new();

    private static bool HasCamera => WebCamSelector.Choose(App.CameraDevices.All, isFront: true) is not null;

    /// <summary>Saves the user's answer and tells the view. Whoever allows a camera that is missing is asked again once there is one.</summary>
    public static void Allow(bool isAllowed)
    {
        var isMissing = isAllowed && !HasCamera;
        if (isMissing)
            ShowNoCamera();
        Host.ChangeSettings(settings => settings.MayUseCamera = isMissing ? null : isAllowed);
        RawNativeMessageReceiver.Instance!.OnPermissionResult(isAllowed ? "camera 1" : "camera 0");
    }

    public override void Install()
    {
        On(_okButton, () => Answer(true));
        On(_cancelButton, Back);
        On("Screen", "Notify", AskAtHome);
        On("VantorView", "Close", _ => _notice.Disposable = null);
        _notice.AddTo(this);
        App.CameraDevices.Failed.Take(1).Subscribe(_ => Host.ShowToast(Localizer.GetString(Label.HostCameraFailed))).AddTo(this);
    }

    public override void Back() => Answer(false);

    private void AskAtHome(HostEvent viewEvent)
    {
        _notice.Disposable = null;
        if (viewEvent.Text("screenName") != "AvatarHome" || Host.Settings.MayUseCamera == false)
            return;
        if (!HasCamera)
            _notice.Disposable = Host.Settings.KnowsOfNoCamera ? null : Observable.Timer(NoCameraNoticeDelay).Subscribe(static _ => ShowNoCamera());
        else if (Host.Settings.MayUseCamera is null)
            Show();
    }

    private static void ShowNoCamera()
    {
        Host.ChangeSettings(settings => settings.KnowsOfNoCamera = true);
        Host.ShowToastOnPage(Localizer.GetString(Label.HostNoCamera));
    }

    private void Answer(bool isAllowed)
    {
        Hide();
        if (!isAllowed && Host.Settings.MayUseCamera != false)
            Host.ShowToastOnPage(Localizer.GetString(Label.HostCameraRefused));
        Allow(isAllowed);
    }
}
