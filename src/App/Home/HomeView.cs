namespace Tesmira.Features;

/// <summary>The user's avatar, and around it the ways to all that one can do with it.</summary>
public sealed class HomeView : Component
{
    [Authored]
    private readonly Button _buttonBack = null!;

    [Authored]
    private readonly Button _buttonLive = null!;

    [Authored]
    private readonly Button _buttonRoom = null!;

    [Authored]
    private readonly Button _buttonCloset = null!;

    [Authored]
    private readonly Button _buttonAvatarCamera = null!;

    [Inject]
    private readonly AbstractPresenterFactory _windows = null!;

    private readonly Subject<WindowType> _onClick = new();

    /// <summary>Where the user wants to go; <see cref="WindowType.None"/> is out of the view.</summary>
    public Observable<WindowType> OnClick => _onClick;

    protected override void OnStart()
    {
        BackKeyHelper.Subscribe(_buttonBack, () => _onClick.OnNext(WindowType.None));
        _buttonBack.Clicked.Subscribe(_ => _onClick.OnNext(WindowType.None)).AddTo(this);
        Lead(_buttonLive, _buttonLive.Clicked, WindowType.LivePrepare);
        Lead(_buttonRoom, _buttonRoom.Clicked, WindowType.Room);
        Lead(_buttonCloset, _buttonCloset.OnClickAsObservableSafety(), WindowType.Closet);
        Lead(_buttonAvatarCamera, _buttonAvatarCamera.OnClickAsObservableSafety(), WindowType.AvatarCamera);
    }

    /// <summary>A button is there when its window is.</summary>
    private void Lead(Button button, Observable<Unit> clicks, WindowType window)
    {
        button.Owner.Active = _windows.Has(window);
        clicks.Subscribe(_ => _onClick.OnNext(window)).AddTo(this);
    }
}
