/*
 * Turns touches and key presses into calls of Open, which toggles the menu or first asks the
 * server whether this user may have it. In development the menu is built at start and no question
 * is asked. Elsewhere the first Open fetches the user's data, and a reply with another internal
 * type deactivates the owner. A change of PumloId activates it again and makes the next Open ask
 * anew.
 */
namespace Tesmira.DevTools;

/// <summary>Opens the debug menu on a four-finger touch or the key D: in development for all, else for those whom the gateway calls developers.</summary>
public sealed class DebugViewOpener : Component
{
    private const int Fingers = 4;
    private const int DeveloperInternalType = 2;
    private const Key DebugViewOpenKey = Key.D;

    [Inject]
    private readonly IConfiguration _config;

    [Inject]
    private readonly StreamerRepository _streamerRepository;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly Container _container;

    private DebugView? _debugView;
    /// <summary>
    /// True while the current user has not been checked. An accepted reply clears it whatever its
    /// answer, but a failed fetch leaves it set, so the next Open tries again.
    /// </summary>
    private bool _isFirstOpen = true;
    private bool _isProfileFetching;

    protected override void OnStart()
    {
        App.Input.Keys.Where(IsOpenKey).Subscribe(_ => Open()).AddTo(this);
        if (_config.Env == DeploymentTarget.Development)
        {
            _isFirstOpen = false;
            SetupDebugView();
        }
        else
            _appDataHolder
                .OnUpdated.Select(_ => _appDataHolder.PumloId)
                .Prepend(_appDataHolder.PumloId)
                .DistinctUntilChanged()
                .Skip(1)
                .Subscribe(_ => ResetForUser())
                .AddTo(this);
    }

    protected override void OnUpdate()
    {
        var touches = App.Input.Touches;
        // One touch must have begun in this frame, otherwise four resting fingers would toggle the
        // menu on every frame.
        if (touches.Count >= Fingers && touches.Any(static touch => touch.Phase == TouchPhase.Began))
            Open();
    }

    /// <summary>With a joystick on screen, as in worlds and rooms, D alone walks, so there the menu opens with Control+D.</summary>
    private bool IsOpenKey(KeyPress press) =>
        press is { Key: DebugViewOpenKey, Repeated: false }
        && Running
        && !App.Ui.IsTyping
        && (press.Modifiers == KeyModifiers.Control || (press.Modifiers == KeyModifiers.None && App.Scene.Get<Joystick>() is null));

    private void Open()
    {
        if (_isFirstOpen)
            ShowDebugViewIfAvailableAsync().Forget();
        else if (_debugView != null)
            _debugView.ToggleDebugLayer();
    }

    /// <summary>
    /// Runs only on a change of id: the current one is prepended and then skipped, so 7, 7, 8
    /// resets once, at 8.
    /// </summary>
    private void ResetForUser()
    {
        _isFirstOpen = true;
        Owner.Active = true;
        if (_debugView != null)
            _debugView.HideDebugLayer();
    }

    private async Task ShowDebugViewIfAvailableAsync()
    {
        if (_isProfileFetching)
            return;
        _isProfileFetching = true;
        // Clears the flag on every way out, exceptions included; otherwise one failed fetch would
        // block later ones.
        using var fetching = Disposable.Create(() => _isProfileFetching = false);
        var pumloId = _appDataHolder.PumloId;
        var response = await _streamerRepository.FetchUserOwnerAsync(Lifetime);
        // A reply that arrives after the id has changed belongs to the previous user and is
        // dropped.
        if (!response.Ok || pumloId != _appDataHolder.PumloId)
            return;
        _isFirstOpen = false;
        if (response.Result.InternalType == DeveloperInternalType)
            SetupDebugView().ToggleDebugLayer();
        else
            Owner.Active = false;
    }

    /// <summary>
    /// Builds the view on first use and returns the same one afterwards, so SetupUI runs once for
    /// each view.
    /// </summary>
    private DebugView SetupDebugView()
    {
        if (_debugView == null)
        {
            _debugView = _container.Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Debug/DebugCanvas")!, Owner).Require<DebugView>();
            _debugView.SetupUI();
        }
        return _debugView;
    }
}
