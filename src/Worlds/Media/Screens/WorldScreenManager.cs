/*
 * Decides which media screen plays on this device. The players and the status register themselves
 * on creation; SetupAsync, which does nothing without a status, then reads the settings and sets
 * up the players, and these report to OnPlayerReadyToPlay once their film is open. Zones, avatars,
 * the end of an application pause and the owner's shared status lead to SwitchPlay, which notes
 * the choice in the status, plays one screen and pauses the rest.
 */
namespace Tesmira.Worlds;

/// <summary>
/// The media screens of a world, one of which plays on this device. Users with an avatar choose it by walking there; a normal viewer, who has no
/// avatar, sees the owner's.
/// </summary>
public sealed class WorldScreenManager(
    AppDataHolder appDataHolder,
    WorldSettingsPoller poller,
    WorldPathUtil pathUtil,
    WorldApplicationPauseObserver pauseObserver,
    WorldAvatarManager avatarManager,
    WorldMatchManager matchManager
) : IDisposable
{
    private const float SettingFileCheckIntervalSec = 10;

    private readonly List<WorldScreenPlayer> _players = [];
    private readonly CompositeDisposable _subscriptions = [];
    /// <summary>
    /// SetupAsync goes no further while this is null, so wherever _settings is set, this is too.
    /// </summary>
    private WorldScreenStatus? _status;

    /// <summary>Null until the set-up is complete.</summary>
    private WorldScreenAndMediaSetting? _settings;

    /// <summary>The screen in front of which the user's avatar stands. It plays when its settings and its film have loaded.</summary>
    private WorldScreenPlayer? _entered;

    /// <summary>
    /// Not reset, so the subscriptions in SetupAsync are made once at most.
    /// </summary>
    private bool _isSettingUp;
    private bool _hasAvatar;

    public bool IsOwner => matchManager.Me?.Role == WorldMatchMemberRole.Owner;
    public bool IsCollabUser => matchManager.Me?.Role == WorldMatchMemberRole.CollabUser;
    public bool IsViewer => !IsOwner && !IsCollabUser;
    public bool IsNormalViewer => IsViewer && !_hasAvatar;
    public bool IsVisitor => IsViewer && _hasAvatar;

    private int ActiveScreenId => _status != null ? _status.GetActiveScreenId() : 0;

    public void Register(WorldScreenPlayer player)
    {
        if (!_players.Contains(player))
            _players.Add(player);
    }

    public void Register(WorldScreenStatus status) => _status = status;

    public void Unregister(WorldScreenPlayer player) => _players.Remove(player);

    /// <summary>Retries until the settings file can be read. Until then the screens keep their covers.</summary>
    public async Task SetupAsync(string settingJsonUrl, string serviceName, CancellationToken cancellationToken)
    {
        if (settingJsonUrl == "" || _isSettingUp || _settings is not null || _status == null)
            return;
        if (!IsOwner)
        {
            // Subscribed before the settings load, so that _hasAvatar is right by the time the
            // first film is ready. SwitchPlay ignores the calls that come earlier.
            avatarManager.PresentAndAddedAvatars.Where(IsMine).Subscribe(_ => OnMyAvatar(isThere: true)).AddTo(_subscriptions);
            avatarManager.OnBeforeAvatarRemoved.Where(IsMine).Subscribe(_ => OnMyAvatar(isThere: false)).AddTo(_subscriptions);
        }
        pauseObserver.IsPaused.Subscribe(OnApplicationPause).AddTo(_subscriptions);
        _isSettingUp = true;
        while ((_settings = await FetchAsync()) is null)
            await App.Frame.Delay(SettingFileCheckIntervalSec, cancellationToken);
        // A screen without settings or media is not set up: its ScreenSetting stays null, and
        // SwitchPlay passes over it.
        foreach (var player in _players)
            if (_settings.MediaOf(player.ScreenId) is { } media)
                player.Setup(_settings.Screen(player.ScreenId)!, media);
        // Silent until SwitchPlay chooses a screen and unmutes it.
        MuteAll();
        if (IsOwner && _settings.FirstPlay is { } first)
            _status.SetStatus(first.ScreenId, first.IsMainScreens);
        Observable.Interval(TimeSpan.FromSeconds(SettingFileCheckIntervalSec)).Subscribe(_ => CheckAsync().Forget()).AddTo(_subscriptions);

        bool IsMine(SimpleWorldAvatarContext avatar) => avatar.Member.PumloId == appDataHolder.PumloId;

        async Task CheckAsync() => ChangeMedia(await FetchAsync());

        async Task<WorldScreenAndMediaSetting?> FetchAsync()
        {
            var file = await poller.FetchAsync<WorldScreenAndMediaSetting>(settingJsonUrl, cancellationToken);
            cancellationToken.ThrowIfCancellationRequested();
            // A file that lacks either list counts as unreadable. The URLs are translated at each
            // fetch, because ChangeMedia compares them with those in use, which are translated
            // too.
            return file is { ScreenSettings: not null, MediaSettings: { } medias }
                ? file with
                {
                    MediaSettings = Array.ConvertAll(medias, Translate),
                }
                : null;
        }

        WorldMediaSetting? Translate(WorldMediaSetting? media) =>
            media?.Url is { } url ? media with { Url = pathUtil.TranslateUrlTag(url, serviceName) } : media;
    }

    public WorldScreenPlayer? FindPlayer(int screenId) => screenId < 1 ? null : _players.Find(player => player.ScreenId == screenId);

    /// <summary>
    /// A screen the user stands at comes first, whichever player reports. Otherwise guests and
    /// visitors get their initial screen, while a normal viewer waits for the owner's: if that is
    /// 3, the report of 2 starts nothing. The owner, or a normal viewer with no active screen yet,
    /// starts with the first-play screen.
    /// </summary>
    public void OnPlayerReadyToPlay(WorldScreenPlayer player)
    {
        if (!IsNormalViewer && _entered != null && _entered.ScreenSetting is not null)
            SwitchPlay(_entered.ScreenId, true);
        else if (IsCollabUser || IsVisitor)
            PlayInitialScreen();
        else if (IsNormalViewer && ActiveScreenId > 0 ? player.ScreenId == ActiveScreenId : player.ScreenSetting!.IsFirstPlay)
            SwitchPlay(player.ScreenId, true);
    }

    public void OnChangedPlayerReadyToPlay(WorldScreenPlayer player)
    {
        if (ActiveScreenId > 0 ? player.ScreenId == ActiveScreenId : player.ScreenSetting!.IsFirstPlay)
            SwitchPlay(player.ScreenId, true);
    }

    public void OnMyAvatarEnterScreenTrigger(WorldScreenPlayer player)
    {
        _entered = player;
        if (!IsNormalViewer)
            SwitchPlay(player.ScreenId, true);
    }

    public void OnMyAvatarExitScreenTrigger(WorldScreenPlayer player)
    {
        if (_entered == player)
            _entered = null;
        // A main screen plays on after its zone is left. After main screen 2 and side screen 5,
        // leaving 5 returns to 2; with no main screen so far the id is 0, and 5 plays on.
        if (!IsNormalViewer && player.ScreenSetting is { IsMainScreens: false })
            SwitchPlay(_status!.GetLatestMainScreenId(), true);
    }

    /// <summary>Plays that screen, and pauses the others.</summary>
    public void SwitchPlay(int screenId, bool muteControl)
    {
        // Checked before anything changes: an unknown id, such as 0, leaves the current screen
        // playing.
        if (_settings is null || FindPlayer(screenId) is not { ScreenSetting: { } setting } target)
            return;
        _status!.SetStatus(screenId, setting.IsMainScreens);
        // Leaves out screens that are paused already: pausing one again would make a sender share
        // its cleared time once more.
        foreach (var player in _players.Where(player => player == target || !player.IsPaused))
        {
            if (player == target)
                player.Play();
            else
                player.Pause();
            if (muteControl)
                player.SetAudioMute(player != target);
        }
    }

    public void MuteAll() => _players.ForEach(static player => player.SetAudioMute(true));

    public void SetAudioVolume(float volume) => _players.ForEach(player => player.SetAudioVolume(volume));

    public void Dispose() => _subscriptions.Dispose();

    /// <summary>
    /// Falls back from the latest main screen to the first-play one, then to 0, for which
    /// SwitchPlay does nothing.
    /// </summary>
    private void PlayInitialScreen() =>
        SwitchPlay(_status!.GetLatestMainScreenId() is > 0 and var latest ? latest : _settings?.FirstPlay?.ScreenId ?? 0, true);

    private void OnMyAvatar(bool isThere)
    {
        // Has to change first: for a viewer it decides whether ActiveScreenId is their own choice
        // or the owner's.
        _hasAvatar = isThere;
        if (isThere)
            PlayInitialScreen();
        else
            SwitchPlay(ActiveScreenId, true);
    }

    private void OnApplicationPause(bool isPaused)
    {
        // Pauses the player directly, so that the status still names the screen to resume.
        if (isPaused)
            FindPlayer(ActiveScreenId)?.Pause();
        else
            SwitchPlay(ActiveScreenId, true);
    }

    /// <summary>Adopts the new settings file only if it changes the media of at least one screen, and then as a whole.</summary>
    private void ChangeMedia(WorldScreenAndMediaSetting? file)
    {
        // A player refuses while it opens another film; the check after the next interval offers
        // the media again.
        foreach (var player in _players)
            if (file?.MediaOf(player.ScreenId) is { } media && player.ChangeMediaSetting(media))
                _settings = file;
    }
}
