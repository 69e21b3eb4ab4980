namespace Tesmira.Worlds;

/// <summary>The root of a world's scene: its camera, its spawn points, its timer, and what the runner needs of it.</summary>
public sealed partial class WorldStage : Component
{
    private readonly Collider[] _occupant = new Collider[1];

    [Authored]
    private readonly List<SceneObject> _avatarSpawnPositions = [];

    /// <summary>Where the live's own stage stands meanwhile, with its gifts.</summary>
    [Authored]
    private readonly SceneObject? _avatarStagePosition;

    [Authored]
    private readonly TimerBoard? _timerBoard;

    /// <summary>The world gift that shows the last ten seconds of a theme.</summary>
    [Authored]
    private readonly int _countDownGiftId;

    [Authored]
    private readonly string _bgmFileName = "";

    [Authored]
    private readonly string _bgmMixerGroup = "WorldBgm";

    [Authored]
    private readonly string _seMixerGroup = "WorldSe";

    /// <summary>The world's information page, below its folder on the CDN; empty for none.</summary>
    [Authored]
    private readonly string _infoPath = "";

    [Inject]
    private readonly WorldGiftManager _giftManager;

    [Inject]
    private readonly WorldSoundManager _soundManager;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly WorldEnvironmentConfiguration _environment;

    [Inject]
    private readonly WorldGameContextHolder _contextHolder;

    [Inject]
    private readonly ArgumentsTransitionToWorld _arguments;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Authored]
    public Camera WorldCamera { get; private set; }

    [Authored]
    public WorldWarpController? WorldWarpController { get; private set; }

    [Authored]
    public WorldRidableItemController? WorldRidableItemController { get; private set; }

    [Authored]
    public bool AutoThemeChange { get; private set; }

    [Authored]
    public int ThemeChangeSeconds { get; private set; }

    /// <summary>A player who falls below this respawns at <see cref="AvatarRespawnPosition"/>.</summary>
    [Authored]
    public float AvatarDespawnHeight { get; private set; } = -10;

    [Authored]
    public SceneObject? AvatarRespawnPosition { get; private set; }

    private LiveGame LiveGame => _contextHolder.GameContext.LiveGame;

    public SceneObject? GetAvatarStagePosition() => _avatarStagePosition;

    public int GetAvatarSpawnPositionCount() => _avatarSpawnPositions.Count;

    /// <summary>The first free point from the index on; the very first when all are taken.</summary>
    public SceneObject? GetAvatarSpawnPosition(int index, uint layerMask)
    {
        var count = _avatarSpawnPositions.Count;
        if (index < 0 || count == 0)
            return null;

        // Half a metre up, since the ground would count as an occupant.
        return Enumerable
                .Range(index % count, count)
                .Select(i => _avatarSpawnPositions[i % count])
                .FirstOrDefault(point => App.Physics.Overlap(point.Position + Vector3.UnitY * 0.5f, 0.3f, _occupant, layerMask) == 0)
            ?? _avatarSpawnPositions[0];
    }

    public void UpdateTimerText(int seconds)
    {
        if (_timerBoard != null)
            _timerBoard.SetTime(seconds);
    }

    public void SpawnCountDown()
    {
        _giftManager.RemoveGift(_countDownGiftId);
        _giftManager.SpawnGift(_countDownGiftId);
    }

    protected override void OnCreate()
    {
        SetupControls();
        SetupThemes();
        _soundManager.Setup(App.Audio.Group(_bgmMixerGroup), App.Audio.Group(_seMixerGroup), _bgmFileName);
        SetupWorldInformation(_arguments.WorldInformation);
        if (_timerBoard != null && !AutoThemeChange)
            _timerBoard.Owner.Active = false;
    }

    private void SetupWorldInformation(IWorldInformation? information)
    {
        var hasPage = !string.IsNullOrWhiteSpace(_infoPath);
        information?.SetVisibility(hasPage);
        if (!hasPage || information is null)
            return;
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWorldSetInfoUrlEvent(InfoUrl()));
        information.OnOpenWorldInformation.Subscribe(_ => OpenInformationAsync(InfoUrl()).Forget()).AddTo(this);
        Disposable.Create(() => information.SetVisibility(false)).AddTo(this);

        string InfoUrl() => $"{_environment.GameCdnUrlPrefix}{LiveGame.ServiceName}/{_infoPath}";
    }

    private async Task OpenInformationAsync(string url)
    {
        if (await _dialogFactory.ConfirmOpenBrowserAsync(Lifetime, "world__guide_dialog"))
            _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWebViewOpenEvent(url));
    }
}
