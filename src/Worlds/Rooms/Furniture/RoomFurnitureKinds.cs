/*
 * Shows a piece's mode as one of several objects, a size, an animator state or a texture. Taps,
 * scripts, timers and other devices set the mode through SetMode, which drops values outside
 * ModeCount and calls the kind's own OnSetMode. That updates the look and then normally calls
 * ChangeMode, which stores the mode and tells subscribers only if it differs.
 */
namespace Tesmira.Worlds;

/// <summary>A piece whose mode shows one of several objects, such as a lamp that is off or on.</summary>
public sealed class RoomFurnitureStateObject : RoomFurniture, IActionableFurniture
{
    [Authored]
    private readonly List<SceneObject> _stateObjects = [];

    /// <summary>Seconds until it returns to mode 0; 0 for never.</summary>
    [Authored]
    private readonly float _resetTime;

    private IDisposable? _reset;

    protected override int ModeCount => _stateObjects.Count;

    /// <summary>
    /// With three objects, mode 2 goes to (2 + 1) % 3 = 0. The list must not be empty, or the
    /// remainder throws.
    /// </summary>
    public void InvokeAction() => SetMode((Mode + 1) % ModeCount, true);

    protected override void OnSetMode(int mode, bool shouldNotifyToRemote)
    {
        foreach (var (index, state) in _stateObjects.Index())
            state.Active = index == mode;
        ChangeMode(mode, shouldNotifyToRemote);
        // A timer still running when the mode returns to 0 may stay: it would only set 0 again,
        // and the next mode above 0 replaces it.
        if (_resetTime <= 0 || mode == 0)
            return;
        _reset?.Dispose();
        // Each device that applies the mode runs its own timer, so the return isn't sent to the
        // others. Setting the same mode again restarts the wait.
        _reset = Observable.Timer(TimeSpan.FromSeconds(_resetTime)).Subscribe(_ => SetMode(0, false));
    }

    protected override void OnDestroy() => _reset?.Dispose();
}

/// <summary>A piece that comes in several sizes; its mode says which one it has.</summary>
public sealed class RoomFurnitureStateScale : RoomFurniture, IActionableFurniture
{
    [Authored]
    private readonly List<float> _stateScales = [];

    [Authored]
    private readonly float _duration = 0.3f;

    [Inject]
    private readonly MultiGameSoundService _sounds;

    /// <summary>
    /// The first mode that is set gives the size at once, with no tween or sound.
    /// </summary>
    private bool _isFirst = true;

    protected override int ModeCount => _stateScales.Count;

    public void InvokeAction() => SetMode((Mode + 1) % ModeCount, true);

    protected override void OnSetMode(int mode, bool shouldNotifyToRemote)
    {
        Model.KillTweens();
        // Must be compared before ChangeMode stores the new mode. Setting the current mode again
        // cuts a running tween short at its final size.
        if (mode == Mode || _isFirst)
        {
            Model.LocalScale = new(_stateScales[mode]);
            _isFirst = false;
        }
        else
        {
            Model.ScaleTo(new(_stateScales[mode]), _duration);
            _sounds.PlayRoomSound(RoomSoundFileNames.FurnitureScaleSounds, Lifetime);
        }
        ChangeMode(mode, shouldNotifyToRemote);
    }
}

/// <summary>A piece whose mode is an integer parameter of its animator.</summary>
public sealed class RoomFurnitureAnimationObject : RoomFurniture
{
    [Authored]
    private readonly Animator _itemAnimator;

    [Authored]
    private readonly string _animatorParamName = "AnimationState";

    private bool _shouldPreventModeSync;

    [Authored]
    public int MaxState { get; private set; } = 1;

    protected override int ModeCount => MaxState + 1;

    /// <summary>From now on a rider moves it, not its mode.</summary>
    public void PreventModeSync() => _shouldPreventModeSync = true;

    /// <summary>
    /// Moves the animator even after PreventModeSync; the mode then follows only if
    /// shouldNotifyToRemote is true.
    /// </summary>
    public void SetIntegerParameter(int value, bool shouldNotifyToRemote)
    {
        _itemAnimator.Set(_animatorParamName, value);
        if (!_shouldPreventModeSync || shouldNotifyToRemote)
            ChangeMode(value, true);
    }

    public void ReplayAnimation()
    {
        if (!_itemAnimator.InTransition())
            _itemAnimator.Play(_itemAnimator.State().Name);
    }

    protected override void OnSetMode(int mode, bool shouldNotifyToRemote)
    {
        // The mode is only recorded here: the animator doesn't move and OnModeChanged stays
        // silent.
        if (_shouldPreventModeSync)
        {
            Mode = mode;
            return;
        }
        _itemAnimator.Set(_animatorParamName, mode);
        ChangeMode(mode, shouldNotifyToRemote);
    }
}

/// <summary>A piece whose mode chooses its texture. The owner's device turns to the next after a while. Unless it is always on, 0 is off.</summary>
public sealed class RoomFurnitureImageSwitcher : RoomFurniture, IActionableFurniture, IHostGimmickFurniture
{
    private readonly ShaderValues _values = new();

    [Authored]
    private readonly Renderer _targetRenderer;

    [Authored]
    private readonly List<ImageSwitchSettings> _switchTextureSettings = [];

    [Authored]
    private readonly bool _alwaysSwitchOn;

    private IDisposable? _timer;
    private bool _isHost;

    protected override int ModeCount => First + _switchTextureSettings.Count;

    /// <summary>
    /// With three textures the modes are 1 to 3 and ModeCount is 4; always on, they are 0 to 2 and
    /// ModeCount is 3.
    /// </summary>
    private int First => _alwaysSwitchOn ? 0 : 1;

    public void Initialize(bool isHost) => _isHost = isHost;

    public void InvokeAction()
    {
        if (!_alwaysSwitchOn)
            SetMode(Mode == 0 ? 1 : 0, true);
    }

    protected override void OnSetMode(int mode, bool shouldNotifyToRemote)
    {
        _timer?.Dispose();
        // When 0 is off, its index of -1 gives null, which removes the overrides from the
        // renderer.
        var settings = _switchTextureSettings.ElementAtOrDefault(mode - First);
        _values.Set("_MainTex", settings?.TargetTexture);
        _targetRenderer.Overrides = settings is null ? null : _values;
        ChangeMode(mode, shouldNotifyToRemote);
        // Fires once; SetMode then comes back here and starts the next. After the last mode it
        // goes on with First, so it never turns itself off. Initialize starts no timer, so it must
        // come before the mode is set.
        if (_isHost && settings is not null)
            _timer = Observable.Timer(TimeSpan.FromSeconds(settings.Interval)).Subscribe(_ => SetMode(Mode + 1 < ModeCount ? Mode + 1 : First, true));
    }

    protected override void OnDestroy() => _timer?.Dispose();
}

public sealed class ImageSwitchSettings
{
    [Authored]
    public Texture TargetTexture { get; private set; }

    /// <summary>In seconds.</summary>
    [Authored]
    public float Interval { get; private set; } = 1;
}
