namespace Tesmira.Features;

/// <summary>The user's avatar, and around it the buttons that open other windows.</summary>
public sealed partial class HomeView : Component
{
    [Authored]
    private readonly Button _buttonBack;

    [Authored]
    private readonly Button _buttonLive;

    [Authored]
    private readonly Button _buttonRoom;

    [Authored]
    private readonly Button _buttonCloset;

    [Authored]
    private readonly Button _buttonSettings;

    [Authored]
    private readonly Button _buttonAvatarCamera;

    [Authored]
    private readonly Button? _buttonGacha;

    [Inject]
    private readonly AbstractPresenterFactory _windows;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    private readonly Subject<WindowType> _onClick = new();

    /// <summary>Where the user wants to go; <see cref="WindowType.None"/> leaves the view.</summary>
    public Observable<WindowType> OnClick => _onClick;

    /// <summary>The user wants the host's list of gachas and shops.</summary>
    public Observable<Unit> OnClickGacha => _buttonGacha != null ? _buttonGacha.OnClickAsObservableSafety() : Observable.Empty<Unit>();

    /// <summary>Goes on to another window, as the button for it does.</summary>
    public void Leave(WindowType window)
    {
        if (window == WindowType.LivePrepare)
            _preparing.TryRunAsync(PrepareLiveAsync, Lifetime).Forget();
        else
            _onClick.OnNext(window);
    }

    protected override void OnStart()
    {
        _buttonBack.ClickedOrBackKey().Subscribe(_ => _onClick.OnNext(WindowType.None)).AddTo(this);
        _buttonBack.Owner.Require<BackKeyTarget>().IsOfPlace = true;
        _buttonLive.Owner.Active = !IsDirectStart;
        if (_buttonGacha != null)
            _buttonGacha.Owner.Active = !IsDirectStart;
        _buttonLive.Clicked.Subscribe(_ => Leave(WindowType.LivePrepare)).AddTo(this);
        SetupButton(_buttonSettings, _buttonSettings.OnClickAsObservableSafety(), WindowType.Settings);
        SetupButton(_buttonRoom, _buttonRoom.Clicked, WindowType.Room);
        SetupButton(_buttonCloset, _buttonCloset.OnClickAsObservableSafety(), WindowType.Closet);
        SetupButton(
            _buttonAvatarCamera,
            _buttonAvatarCamera
                .OnClickAsObservableSafety()
                .Do(_ => _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentAvatarCamera())),
            WindowType.AvatarCamera
        );
        FollowLive();
    }

    /// <summary>Shows a button if its window exists. A direct start leaves only the back button.</summary>
    private void SetupButton(Button button, Observable<Unit> clicks, WindowType window)
    {
        button.Owner.Active = _windows.Has(window) && !IsDirectStart;
        clicks.Subscribe(_ => _onClick.OnNext(window)).AddTo(this);
    }
}
