namespace Tesmira.Features;

/// <summary>Why the view closes; the host goes on accordingly.</summary>
public enum VantorViewCloseType
{
    None,
    OpenGachaAvatarShopList,
}

/// <summary>Opens and closes windows, one above the other, and hands control back to the host at the end.</summary>
public sealed class Router : Component
{
    [Inject]
    private readonly AbstractPresenterFactory _presenterFactory;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly IScreenController _screenController;

    [Inject]
    private readonly ScreenService _screenService;

    [Inject]
    private readonly LoadingManager _loadingManager;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    [Inject]
    private readonly IRawNativeMessageBroadcaster _rawNativeMessageBroadcaster;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly UICounter _uiCounter;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly LoadingService _loadingService;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    private readonly Stack<(WindowType Type, SceneObject Window)> _windowStack = [];
    private readonly Subject<Unit> _allClosed = new();
    private int _aliveWindowCount;

    /// <summary>The window below all others. It is never closed, so it isn't on the stack.</summary>
    private AvatarPresenter? _avatarPresenter;

    /// <summary>Whether the next open begins with the Download window.</summary>
    public bool StartFromDownload { get; private set; } = true;

    /// <summary>True from the start, and after each closing, until the next open.</summary>
    public bool IsCloseState { get; private set; } = true;

    /// <summary>Whether any window still exists. A closed one does until the end of its frame.</summary>
    public bool HasAliveWindow => _aliveWindowCount > 0;

    /// <summary>What the user sees on top.</summary>
    public WindowType Top => _windowStack.TryPeek(out var top) ? top.Type : WindowType.None;

    /// <summary>The window that the others have been opened from.</summary>
    public WindowType Bottom => _windowStack.LastOrDefault().Type;

    public bool IsOpen(WindowType type) => _windowStack.Any(window => window.Type == type);

    public void MarkAsOpen() => IsCloseState = false;

    /// <summary>Opens a window on top of the others. The avatar's window is only reset.</summary>
    public void Push(WindowType type)
    {
        if (type == WindowType.Avatar)
        {
            PrepareAvatarWindow().Reset();
            return;
        }
        var presenter = _presenterFactory.Create(type);
        presenter.SetRouter(this);
        _aliveWindowCount++;
        presenter.Owner.Destroyed.Take(1).Subscribe(_ => _aliveWindowCount--);
        _windowStack.Push((type, presenter.Owner));
        if (type == WindowType.Download)
            _screenController.ChangeToUIFrameRate();
        OnTopChanged();
    }

    /// <summary>Closes the top window and shows the one below.</summary>
    public void Pop()
    {
        if (PopSilently())
            OnTopChanged();
    }

    /// <summary>Puts another window in the place of the top one.</summary>
    public void Transition(WindowType to)
    {
        if (to == WindowType.Avatar || !_presenterFactory.Has(to))
            throw new ArgumentException($"WindowType.{to} is not allowed.");
        PopSilently();
        Push(to);
    }

    public void PopAll()
    {
        _allClosed.OnNext(Unit.Default);
        if (!PopSilently())
            return;
        while (PopSilently()) { }
        OnTopChanged();
    }

    /// <summary>
    /// Closes all windows and resets the avatar's. The result emits once, when the avatar has loaded, unless all windows are closed again before.
    /// </summary>
    public Observable<Unit> ResetAvatar()
    {
        PopAll();
        Push(WindowType.Avatar);
        return _avatarService.LocalAvatarOnceConstructed.Where(static isThere => isThere).Take(1).AsUnitObservable().TakeUntil(_allClosed);
    }

    /// <summary>Like <see cref="ResetAvatar"/>, and opens the window without waiting for the avatar.</summary>
    public void ResetTo(WindowType type)
    {
        ResetAvatar();
        Push(type);
    }

    /// <summary>Like <see cref="ResetTo"/>, but waits for the avatar. Meanwhile the Loading window makes the host hide its screens.</summary>
    public void ResetToAfterAvatar(WindowType type)
    {
        var avatarIsThere = ResetAvatar();
        if (_avatarService.LocalAvatarOnceConstructed.Value)
            Push(type);
        else
            _loadingService.Transition(() => avatarIsThere.Subscribe(_ => Transition(type)));
    }

    /// <summary>Opens what the host asks for, else Home.</summary>
    public void Open(LaunchOption option)
    {
        if (_presenterFactory.FindEntryPoint(option) is var (window, entry))
            entry.Open(this, window);
        else
            ResetHome();
    }

    public void ResetHome() => ResetTo(WindowType.Home);

    public void ResetLoading() => ResetTo(WindowType.Loading);

    public void GoTutorialCloset() => ResetTo(WindowType.Closet);

    public void GoToAssetDownload()
    {
        PopAll();
        Push(WindowType.Download);
    }

    /// <summary>Closes the view with all that lies over its windows: the host shows its own screens again.</summary>
    /// <param name="mediaId">The live that the user wants to watch next, if any.</param>
    public void GoToVantorCloseState(bool startFromDownload, VantorViewCloseType closeType = VantorViewCloseType.None, int mediaId = 0)
    {
        _appLifecycleService.Close();
        PopAll();
        _uiManager.MiddleCanvas.DestroyChildren();
        _uiCounter.AllClear();
        _loadingCover.Clear();
        _loadingManager.Clear();
        StartFromDownload = startFromDownload;
        IsCloseState = true;
        var type = closeType == VantorViewCloseType.None ? "" : closeType.ToString();
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeVantorViewCloseEvent(type, mediaId));
    }

    /// <summary>All listeners exist now, so the messages that the host has sent so far can be delivered.</summary>
    protected override void OnStart()
    {
        SendVersion();
        _rawNativeMessageBroadcaster.StartPublishing();
    }

    private AvatarPresenter PrepareAvatarWindow()
    {
        if (_avatarPresenter != null)
            return _avatarPresenter;
        _avatarPresenter = (AvatarPresenter)_presenterFactory.Create(WindowType.Avatar);
        _avatarPresenter.SetRouter(this);
        return _avatarPresenter;
    }

    /// <summary>Called when the top window has changed, or the last one was closed.</summary>
    private void OnTopChanged()
    {
        var window = _presenterFactory.Find(Top);
        _screenController.KeepScreen(window is { KeepsScreenOn: true });
        _avatarGesture.CanHideInterface = window is { HidesOnTap: true };
        _screenService.SetCurrentWindow(Top);
        if (_avatarPresenter != null)
            _avatarPresenter.CloseEmoteList();
    }

    private void SendVersion()
    {
        var bundles = MyResources.StoredVersion;
        var version = $"{LibraryVersion.ReadDetailVersion()} {(bundles.Length > 8 ? bundles[..8] : bundles)}";
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeTesmiraAvatarLibrarySetVersionEvent(version));
    }

    private bool PopSilently()
    {
        if (!_windowStack.TryPop(out var top))
            return false;
        top.Window.Destroy();
        return true;
    }
}

/// <summary>Gives access to the router where nothing can be injected.</summary>
public static class RootNavigator
{
    public static Router GetRouter() => App.Scene.Get<Router>() ?? throw new InvalidOperationException("The scene has no router.");
}
