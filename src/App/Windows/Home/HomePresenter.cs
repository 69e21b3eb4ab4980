namespace Tesmira.Features;

/// <summary>Leads from Home to the other windows, and out of the view.</summary>
public sealed class HomePresenter : AbstractPresenter
{
    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly FaceAutoAdjustSetting _faceAutoAdjustSetting;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    protected override void OnStart()
    {
        // With the interface hidden the user poses, and the tracker must not take that for the neutral face.
        _avatarGesture.ShouldUiHidden.Subscribe(isHidden => _faceAutoAdjustSetting.Enable.Value = !isHidden).AddTo(this);
        var view = Owner.GetBelow<HomeView>()!;
        view.OnClick.Subscribe(Go).AddTo(this);
        view.OnClickGacha.Subscribe(_ => GoToGachaList()).AddTo(this);
    }

    private void Go(WindowType type)
    {
        _faceAutoAdjustSetting.Enable.Value = false;
        if (type == WindowType.None)
            Router.GoToVantorCloseState(startFromDownload: false);
        else
            Router.Transition(type);
    }

    private void GoToGachaList()
    {
        _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentShowGachaAvatarShopListButton());
        Router.GoToVantorCloseState(startFromDownload: false, VantorViewCloseType.OpenGachaAvatarShopList);
    }
}
