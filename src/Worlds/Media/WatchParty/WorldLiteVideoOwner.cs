/*
 * Decides which screen is active and at which position its film should be. Settings, zones, role
 * changes and the owner's synced status all lead to Activate, which covers the old screen, stores
 * its position and then queues an open or a seek, or pauses the player. Settings that arrive
 * before OnInitialized are only stored, and a later call of UpdateSettings puts them to use. The
 * owner publishes its screen and position; everyone else receives them in SetData and corrects
 * their own player in KeepInStep.
 */
using Mode = Tesmira.Worlds.WorldLiteVideoScreen.Mode;

namespace Tesmira.Worlds;

/// <summary>
/// A watch party: one player, shown on the screens of the active id. Members choose their screen by walking there, viewers see the owner's, and
/// everybody on the owner's screen follows the owner's position.
/// </summary>
public sealed partial class WorldLiteVideoOwner : WorldSyncMonoBehaviour
{
    private const float SendOwnerTimeIntervalSec = 3;
    private const float MinAcceptablePlayTimeDriftSec = 1;
    private const float MaxSettingSec = 24 * 60 * 60;
    private const float SameMediaDriftSec = 3;
    /// <summary>
    /// The settings find no screen for 0, so it has no media and is not a main screen; activating
    /// it pauses the player.
    /// </summary>
    private const int InvalidScreenId = 0;

    /// <summary>Sent instead of a position while the owner's film isn't playing.</summary>
    private const float NoTime = -1;

    private readonly HashSet<WorldLiteVideoScreen> _screens = [];

    /// <summary>The position at which each screen resumes.</summary>
    private readonly Dictionary<int, float> _times = [];

    [Authored]
    private readonly WorldLiteVideoPlayer _videoPlayer;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly WorldAvatarManager _avatarManager;

    /// <summary>
    /// For the owner this is the outgoing status, filled by Publish; for everyone else it is the
    /// last one received.
    /// </summary>
    private Protobuf.WorldLiteVideoPlayerStatus _ownerStatus = new();

    /// <summary>When the owner's status arrived. Their film has gone on since.</summary>
    private double _ownerStatusTime;
    /// <summary>
    /// Empty arrays rather than null, because the lookups run on them before the first file
    /// arrives.
    /// </summary>
    private WorldLiteVideoSettings _settings = new(Screens: [], Medias: []);
    private WorldRole _myRole;
    /// <summary>
    /// The screen to go back to on leaving another one, or 0 if there is none.
    /// </summary>
    private int _myLastActiveMainScreenId;

    /// <summary>The screen in front of which the user's avatar stands, perhaps since before the settings were loaded.</summary>
    private int _enteredScreenId;
    private float _acceptablePlayTimeDriftSec = 3;
    private float _syncTimeCooldownSec = 10;
    private bool _isDirty;
    private bool _isInitialized;
    private bool _hasSettings;
    /// <summary>
    /// False while the program is hidden, whereas _hasBeenPlayable stays true after the first time.
    /// </summary>
    private bool _isPlayable;
    private bool _hasBeenPlayable;

    public enum WorldRole
    {
        Owner,
        CollabUserOrVisitor,
        Viewer,
    }

    public int ActiveScreenId { get; private set; }
    public bool HasChangePermission => _myRole == WorldRole.Owner;
    public override bool IsDirty => _isDirty;
    protected override string SyncTypeTag => "wlpo";

    private int FirstScreenId => _settings.IsMain(_settings.PlayFirstScreenId) ? _settings.PlayFirstScreenId : InvalidScreenId;

    public void AddScreens(IEnumerable<WorldLiteVideoScreen> screens) => _screens.UnionWith(screens);

    public void ClearScreens() => _screens.Clear();

    public void SetAudioVolume(float volume) => _videoPlayer.AudioVolume = volume;

    public void UpdateSettings(WorldLiteVideoSettings settings)
    {
        _settings = settings;
        if (!_isInitialized)
            return;
        // Positions of screens that are no longer in the file are forgotten.
        foreach (var dropped in _times.Keys.Except(settings.Screens.Select(static screen => screen.ScreenId)).ToArray())
            _times.Remove(dropped);
        if (!_hasSettings)
        {
            _hasSettings = true;
            MakePlayable();
            if (_enteredScreenId != InvalidScreenId)
                Activate(_enteredScreenId);
        }
        if (settings.SyncCoolTimeSeconds >= 0)
            _syncTimeCooldownSec = Math.Min(settings.SyncCoolTimeSeconds, MaxSettingSec);
        // The drift is kept between one second and a day: 0.2 becomes 1.
        if (settings.AcceptablePlayTimeDriftSec >= 0)
            _acceptablePlayTimeDriftSec = Math.Clamp(settings.AcceptablePlayTimeDriftSec, MinAcceptablePlayTimeDriftSec, MaxSettingSec);
        UpdateMainScreen();
        // Media are compared by value, so a new URL, loop flag or type also reopens the film. The
        // stored position belonged to the old film and is dropped; without a party time the new
        // one starts at 0.
        if (settings.MediaOf(ActiveScreenId) is { } media && media != _myActiveMedia)
        {
            _times.Remove(ActiveScreenId);
            RequestOpenAndPlay();
        }
        // Retries after a failure: a single lost response must not leave the screen dark for good.
        else if (_orders.IsCompleted && !_videoPlayer.IsOpen)
            RequestOpenAndPlay();
    }

    public void OnPaused()
    {
        // Must come before the player is closed, since StoreTime reads the position only from an
        // open film.
        StoreTime();
        _isPlayable = false;
        StopImmediately();
        if (HasChangePermission)
            Publish(NoTime);
    }

    public void OnResumed()
    {
        // The owner has to wait for its first settings, while others may become playable without
        // them; UpdateSettings then opens their film.
        if (_isInitialized && (_hasBeenPlayable || !HasChangePermission))
            MakePlayable();
    }

    public void OnEnteredMainPlayer(WorldPlayer mainPlayer, int screenId)
    {
        if (!mainPlayer.IsMyAvatar)
            return;
        // Before the first settings the screen is only remembered, and UpdateSettings activates it
        // later.
        _enteredScreenId = screenId;
        if (_hasSettings)
            Activate(screenId);
    }

    public void OnExitedMainPlayer(WorldPlayer mainPlayer, int screenId)
    {
        // Goes back to the last main screen, whichever screen was left. With main screen 1 and
        // side screen 2, leaving 2 activates 1; leaving 1 changes nothing, as it is already
        // active.
        OnEnteredMainPlayer(mainPlayer, _myLastActiveMainScreenId);
        _enteredScreenId = InvalidScreenId;
    }

    public override void OnInitialized(byte[]? latestData)
    {
        _isInitialized = true;
        // Avatars are not looked at yet; the subscription below raises a viewer to a member once
        // their own avatar is there.
        _myRole = GetMyRole(hasAvatar: false);
        if (HasChangePermission)
            Observable
                .Interval(TimeSpan.FromSeconds(SendOwnerTimeIntervalSec))
                .Subscribe(_ =>
                {
                    StoreTime();
                    Publish(_videoPlayer.IsOpen ? _videoPlayer.CurrentTime : NoTime);
                })
                .AddTo(this);
        else
            _avatarManager
                .PresentAndAddedAvatars.Select(static avatar => (avatar.Member, IsThere: true))
                .Merge(_avatarManager.OnBeforeAvatarRemoved.Select(static avatar => (avatar.Member, IsThere: false)))
                .Where(change => change.Member.PumloId == _appDataHolder.PumloId)
                .Subscribe(change => ChangeRole(GetMyRole(change.IsThere)))
                .AddTo(this);
        // Comes after the role is known, because SetData ignores data for the owner.
        if (latestData is not null)
            SetData(latestData);
    }

    public override byte[] GetData() => _ownerStatus.ToByteArray();

    public override void ClearIsDirty() => _isDirty = false;

    public override void SetData(byte[] data)
    {
        if (HasChangePermission)
            return;
        _ownerStatus = Protobuf.WorldLiteVideoPlayerStatus.Parser.ParseFrom(data);
        // PartyTimeOf adds the time since this moment: a status of 120 that arrived 2.5 seconds
        // ago gives 122.5.
        _ownerStatusTime = App.Time.Real;
        if (!_hasBeenPlayable)
            return;
        var screenId = _ownerStatus.ScreenId;
        // Remains as the resume position after the owner has moved to another screen.
        if (PartyTimeOf(screenId) is { } time)
            _times[screenId] = time;
        // Only viewers are taken along to the owner's screen; members stay where they are and keep
        // in step only if it is the same one.
        if (screenId != ActiveScreenId && _myRole == WorldRole.Viewer)
            Activate(screenId);
        else if (screenId == ActiveScreenId)
            KeepInStep();
    }

    /// <summary>Where the owner's film is now, if it plays on this screen and everybody follows it.</summary>
    private float? PartyTimeOf(int screenId) =>
        !HasChangePermission
        && screenId == _ownerStatus.ScreenId
        && _ownerStatus.Time >= 0
        && _settings.MediaOf(screenId)?.Type == WorldLiteMediaSettings.TypeWatchParty
            ? _ownerStatus.Time + (float)(App.Time.Real - _ownerStatusTime)
            : null;

    /// <summary>Not while a request is running, or while a busy machine is still seeking: another seek would only take longer.</summary>
    private void KeepInStep()
    {
        if (PartyTimeOf(ActiveScreenId) is not { } time || !_orders.IsCompleted || _videoPlayer.IsSeeking)
            return;
        _videoPlayer.Approach(time);
        // With the initial limits of 3 and 10 seconds, a film 2 seconds off is left to Approach,
        // and one 4 seconds off is sought only if the last correction is at least 10 seconds old.
        if (_videoPlayer.DistanceTo(time) >= _acceptablePlayTimeDriftSec && App.Time.Real >= _lastTimeSyncTime + _syncTimeCooldownSec)
            RequestSeek(time, Mode.Syncing);
    }

    private WorldRole GetMyRole(bool hasAvatar) =>
        MatchManager.Me?.Role == WorldMatchMemberRole.Owner ? WorldRole.Owner
        : hasAvatar || MatchManager.Me is not null ? WorldRole.CollabUserOrVisitor
        : WorldRole.Viewer;

    private void ChangeRole(WorldRole role)
    {
        if (role == _myRole)
            return;
        _myRole = role;
        // Before the first start only the role is recorded, and MakePlayable picks the screen by
        // it.
        if (_hasBeenPlayable)
            Activate(role == WorldRole.Viewer ? _ownerStatus.ScreenId : _myLastActiveMainScreenId);
    }

    private void MakePlayable()
    {
        if (_isPlayable)
            return;
        var isFirst = !_hasBeenPlayable;
        // Set before Activate, because RequestOpenAndPlay does nothing while this is false.
        _isPlayable = true;
        _hasBeenPlayable = true;
        if (isFirst)
        {
            Activate(_myRole == WorldRole.Viewer ? _ownerStatus.ScreenId : FirstScreenId);
            // Overwrites what Activate may have stored, so a viewer who later becomes a member
            // starts at the first screen and not at the owner's.
            _myLastActiveMainScreenId = FirstScreenId;
        }
        else
            RequestOpenAndPlay();
    }

    private void UpdateMainScreen()
    {
        if (_myLastActiveMainScreenId != InvalidScreenId)
        {
            // A screen that has lost its main flag is only cleared here; the next update chooses
            // the first screen anew.
            if (!_settings.IsMain(_myLastActiveMainScreenId))
                _myLastActiveMainScreenId = InvalidScreenId;
            return;
        }

        _myLastActiveMainScreenId = FirstScreenId;
        if (_myLastActiveMainScreenId != InvalidScreenId && ActiveScreenId <= InvalidScreenId)
            Activate(FirstScreenId);
    }

    private void Activate(int screenId)
    {
        if (screenId == ActiveScreenId)
            return;
        // This and StoreTime still need the old id: they cover the screen being left and save its
        // position under it.
        Show(Mode.Waiting);
        StoreTime();
        ActiveScreenId = screenId;
        // The owner's running position comes first, then the stored one, then 0 for a screen not
        // played yet.
        var time = screenId == InvalidScreenId ? 0 : PartyTimeOf(screenId) ?? _times.GetValueOrDefault(screenId);
        // Tells the others at once instead of at the next interval.
        if (HasChangePermission)
            Publish(time);
        if (_settings.MediaOf(screenId) is not { } media)
        {
            RequestPause();
            return;
        }
        if (_settings.IsMain(screenId))
            _myLastActiveMainScreenId = screenId;
        // Screens may share a medium. The open film then just moves to the other screen, with a
        // seek only if the positions differ by more than 3 seconds: 100 to 102 plays on, 100 to
        // 110 seeks.
        if (media != _myActiveMedia || !_isPlayable || _hasFailed)
            RequestOpenAndPlay();
        else if (_videoPlayer.DistanceTo(time) > SameMediaDriftSec)
            RequestSeek(time, Mode.Loading);
        else
            Show(Mode.Playing);
    }

    /// <summary>Stores the position, except while a film opens: it is 0 then, and the film would restart for everybody.</summary>
    private void StoreTime()
    {
        if (_orders.IsCompleted && _videoPlayer.IsOpen)
            _times[ActiveScreenId] = _videoPlayer.CurrentTime;
    }

    private void Publish(float time)
    {
        _ownerStatus.ScreenId = ActiveScreenId;
        _ownerStatus.Time = time;
        _isDirty = true;
    }

    private void Show(Mode mode)
    {
        // Reads the active id at the time of the call, and reaches several screens if they share
        // it.
        foreach (var screen in _screens)
            if (screen.ScreenId == ActiveScreenId)
                screen.ChangeMode(mode);
    }
}
