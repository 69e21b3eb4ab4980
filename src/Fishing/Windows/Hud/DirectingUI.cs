namespace Tesmira.Fishing;

/// <summary>What lies over a celebration: its close button, emotes, and a free camera. A tap hides it and brings it back.</summary>
public sealed class DirectingUI : Component
{
    [Authored]
    private readonly GameButton _emotionButton;

    [Authored]
    private readonly SceneObject _visibleUIImage;

    [Authored]
    private readonly CanvasGroup _controls;

    [Authored]
    private readonly SceneObject _showButtonsHint;

    [Authored]
    private readonly MultiGameCameraZoomer _celebrationZoomer;

    [Authored]
    private readonly VodoEmotionView _celebrationEmotions;

    /// <summary>The touch area of the fishing HUD, which is off during a celebration so that it takes no touches.</summary>
    [Authored]
    private readonly SceneObject _touchAreaButton;

    [Authored]
    private readonly SceneObject _uiBlocker;

    [Authored]
    private readonly bool _isAutoEnableCameraMode = true;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly FreeCamera _freeCamera;

    [Authored]
    public DirectingCloseButton DirectingCloseButton { get; private set; }

    protected override void OnCreate()
    {
        _emotionButton.Owner.Active = _playerManager.IsPlayer;
        _emotionButton
            .Taps(_playerManager.IsPlayer)
            .Subscribe(_ =>
            {
                _soundManager.PlaySE(VodoSoundNames.SeButtonOpen01);
                _celebrationEmotions.Show().Forget();
            })
            .AddTo(this);
        _celebrationEmotions.Initialize();
        _visibleUIImage
            .On(PointerAction.Click)
            .AsUnitObservable()
            .Merge(_celebrationZoomer.OnTapped.AsUnitObservable())
            .Where(_ => !DirectingCloseButton.IgnoresTaps)
            .ThrottleFirst(TimeSpan.FromSeconds(0.2))
            .Subscribe(_ => ShowControls(_controls.Alpha == 0))
            .AddTo(this);
        _freeCamera.Attach(_celebrationZoomer, static stage => stage.BellwickCamera).AddTo(this);
    }

    protected override void OnEnable()
    {
        _celebrationZoomer.Owner.Active |= _isAutoEnableCameraMode;
        _uiBlocker.Active = false;
        _touchAreaButton.Active = false;
        ShowControls(true);
    }

    protected override void OnDisable()
    {
        _celebrationEmotions.Hide().Forget();
        if (_touchAreaButton == null)
            return; // the game ends
        _touchAreaButton.Active = true;
        // It may close by itself while the user aims at its button, and a double click goes on. Below lie a cast and the medals' page.
        App.Ui.GuardFirstMoment();
    }

    private void ShowControls(bool isShown)
    {
        _controls.Alpha = isShown ? 1 : 0;
        _controls.TakesTouches = isShown;
        // Viewers of a battle's results have none.
        _showButtonsHint.Active = !isShown && _controls.Owner.Children.Any(static button => button.Active);
    }
}

/// <summary>Ends a celebration, for viewers too. It appears by itself where the user taps in a fight, so it first ignores taps that run on.</summary>
public sealed class DirectingCloseButton : Component
{
    private const float DisabledSeconds = 2;

    private Action? _callback;
    private double _enabledFrom;

    public bool IgnoresTaps => App.Time.Now < _enabledFrom;

    public void SetCallback(Action? callback) => _callback = callback;

    public void InvokeCallback() => _callback?.Invoke();

    protected override void OnCreate() => Owner.Require<GameButton>().Taps(throttle: 0.5f).Subscribe(_ => InvokeCallback()).AddTo(this);

    protected override void OnEnable()
    {
        _enabledFrom = App.Time.Now + DisabledSeconds;
        EnableLater().Forget();
    }

    private async Task EnableLater()
    {
        var button = Owner.Require<GameButton>();
        button.SetEnabled(false);
        await App.Frame.Until(() => !IgnoresTaps, Lifetime);
        button.SetEnabled(true);
    }
}
