/*
 * Starts a world on this device and keeps it in step with what the owner decides. Initialize wires
 * everything once, OnWorldRelease leaves the match while the services still exist, and Dispose
 * ends the background work and gives back what was borrowed from the live. Shared decisions pass
 * through one DunmereGameStatus: the owner's settings are written into its reactive properties,
 * and each device, the owner's included, applies them by subscribing to the same properties.
 * Subscriptions and undo actions gather in one CompositeDisposable.
 */
using System.Text.Json;

namespace Tesmira.Worlds;

/// <summary>Runs a world on this device: sets up its managers, and connects its status, its members and the user's settings to the stage.</summary>
public sealed class DunmereGameRunner(
    WorldManagers managers,
    WorldSynchronizedValuePortManager valuePort,
    AppDataHolder appDataHolder,
    IWorldLiveService liveService,
    WorldThemeManager themeManager,
    WorldSwitcherManager switcherManager,
    WorldAvatarStageManager avatarStageManager,
    WorldObjectStateControlManager objectStates,
    WorldObjectStateRemoteControlManager remoteControl,
    WorldSettings settings,
    WorldSoundManager soundManager,
    WorldMedia media,
    WorldMetricsManager metrics,
    WorldAvatarSetup avatarSetup,
    LiveClosetStatus liveClosetStatus
) : IWorldGameRunner<DunmereGameContext>, IDisposable
{
    /// <summary>
    /// The status is registered under this number and WorldAvatarSetup sends jumps under the next,
    /// so devices in one world must agree on both.
    /// </summary>
    public const int GameStatusMessageType = 101;
    public const int JumpMessageId = 110;

    private readonly CompositeDisposable _subscriptions = [];
    private readonly CancellationTokenSource _disposed = new();
    private readonly DunmereGameStatus _status = new();
    private CancellationTokenSource? _autoJoin;
    /// <summary>
    /// Null until Initialize has run. WorldStage reads through it, so nothing that touches the
    /// stage may run earlier.
    /// </summary>
    private DunmereGameContext _context = null!;
    private bool _isOwner;

    private WorldStage WorldStage => _context.WorldStage;

    public void Initialize(bool isOwner, DunmereGameContext context, JsonElement? prevGamePhase)
    {
        _isOwner = isOwner;
        _context = context;
        WorldStage.Owner.Active = true;
        BorrowLiveStage();
        avatarStageManager.Setup(context.AvatarStageController);
        managers.AvatarLoader.LoadMode = WorldAvatarLoadMode.Original;
        managers.AvatarLoader.SetRootPrefab(context.Config.PlayerPrefab);
        managers.Setup(isOwner, prevGamePhase, context.CollabHelper?.GetGesture());
        // Registered before the event setups below, because they read the status as they start:
        // the owner's match settings are restored from it, and the theme timer begins at its
        // ThemeIndex.
        managers.PersistentMessages.Register(GameStatusMessageType, _status);
        WorldStage.SetupGameControlUI(isOwner);

        SetupMetricsEvents();
        SetupMatchConfigEvents();
        SetupBgmEvents();
        SetupThemeEvents();
        avatarSetup.Start(context, ShowNameplates());

        // The owner's device uses its own id. Others take the media owner's current id, or an
        // empty string while there is none.
        var hostId = isOwner ? appDataHolder.PumloId : liveService.MediaOwnerPumloId.CurrentValue ?? "";
        valuePort.InitializeAsync(context.LiveGame, hostId, _disposed.Token).Forget();
        StartSettingsDrivenManagers(context.LiveGame.ServiceName, WorldStage.Owner);
    }

    public void OnWorldRelease()
    {
        // Not logged for a user who leaves before the world has loaded.
        if (_context is { LiveGame: var game })
            metrics.LogMyAvatar(isThere: false, game.GameId);
        // This and the next line run even if Initialize never did. IsReleased then stops
        // WorldAvatarSetup from updating the seat button, which may belong to the live's window.
        managers.Match.Leave();
        avatarSetup.IsReleased = true;
    }

    public void Dispose()
    {
        // Cancels what was started with this token, such as the value port's initialization and
        // the media. Disposing the subscriptions afterwards also runs the undo actions added by
        // BorrowLiveStage.
        _disposed.Cancel();
        CancellationTokenSourceHelper.SafeRelease(ref _autoJoin);
        _subscriptions.Dispose();
    }

    /// <summary>Moves the live's stage into the world while the world runs, because the live's gifts still fall on it.</summary>
    private void BorrowLiveStage()
    {
        _context.CollabHelper?.SetCameraZoomerEnable(false);
        _subscriptions.Add(Disposable.Create(() => _context.CollabHelper?.SetCameraZoomerEnable(true)));
        var liveStage = _context.AvatarStageController;
        if (liveStage == null)
            return;
        if (WorldStage.GetAvatarStagePosition() is { } pose)
            liveStage.SetTransform(pose.Position, pose.Angles);
        if (_context.Config.EnableGiftRoomMode)
            liveStage.SetEnableColliders(false);
        // Added even if the stage offered no pose, in which case nothing was moved. The stage is
        // checked again on disposal, since it may have been destroyed in the meantime.
        _subscriptions.Add(
            Disposable.Create(() =>
            {
                if (liveStage != null)
                    liveStage.ResetTransform();
            })
        );
    }

    private void StartSettingsDrivenManagers(string serviceName, SceneObject stage)
    {
        media.Setup(_context.LiveGame, _context.Config, stage, _disposed.Token);
        // Must come before ExistStatefulObject is read, as the remote control is set up only for a
        // stage that has such objects.
        objectStates.Setup(stage);
        if (objectStates.ExistStatefulObject)
            remoteControl.Setup(serviceName);
        switcherManager.Setup(serviceName, stage);
    }

    private void SetupMetricsEvents()
    {
        var match = managers.Match.Match;
        metrics.UpdateIsMatchStarted(true);
        // Prepend reports the present number of members at once; otherwise the metrics would wait
        // for the first update of the match.
        match.OnUpdated.Prepend(Unit.Default).Subscribe(_ => metrics.UpdateUserAmount(match.MembersCount)).AddTo(_subscriptions);
        managers
            .Match.MeAsReactiveProperty.Subscribe(me =>
            {
                metrics.UpdateMyMemberState(me);
                metrics.LogMyAvatar(isThere: me is not null, _context.LiveGame.GameId);
            })
            .AddTo(_subscriptions);
    }

    private void SetupMatchConfigEvents()
    {
        var localConfig = _context.MatchConfig;
        if (_isOwner)
        {
            // Restoring has to precede the subscription below, which publishes the local values as
            // soon as it is made. With a restored (true, 8) and local (false, 0), the other order
            // would overwrite the status with (false, 0).
            if (_status.MatchConfig.Value is { } restored)
            {
                localConfig.AllowVisitor.Value = restored.AllowVisitor;
                localConfig.MaxVisitorCount.Value = restored.MaxVisitorCount;
            }

            localConfig
                .AllowVisitor.CombineLatest(
                    localConfig.MaxVisitorCount,
                    static (allow, maxCount) => new DunmereGameStatusMatchConfig(allow, maxCount)
                )
                .Subscribe(config => _status.MatchConfig.Value = config)
                .AddTo(_subscriptions);
        }
        _status
            .MatchConfig.Subscribe(published =>
            {
                // Until the owner has published settings, the local ones apply. Later each
                // published change comes through here; an equal record raises no notification.
                var (allow, maxCount) = published ?? new(localConfig.AllowVisitor.Value, localConfig.MaxVisitorCount.Value);
                managers.Match.UpdateVisitorSetting(allow, maxCount);
                // Replaced on each change, even if no new loop follows, so that a loop begun under
                // earlier settings does not go on beside or after it. The owner's device starts
                // none.
                var cancel = CancellationTokenSourceHelper.Recreate(ref _autoJoin);
                if (allow && !_isOwner)
                    managers.Match.RunAutoJoinLoopAsync(cancel).Forget();
            })
            .AddTo(_subscriptions);
    }

    private void SetupBgmEvents()
    {
        // A subscription first delivers the current value. The owner publishes it, but others skip
        // it: if the owner has music off and a viewer's setting is on, it stays off until the
        // viewer flips their switch or a new status arrives.
        settings.IsPlayBgm.Skip(_isOwner ? 0 : 1).Subscribe(isOn => _status.PlayBgm.Value = isOn).AddTo(_subscriptions);
        _status.PlayBgm.Subscribe(soundManager.SetAllowBgm).AddTo(_subscriptions);
    }

    private ReadOnlyReactiveProperty<bool> ShowNameplates()
    {
        if (_isOwner)
            settings.IsShowName.Subscribe(isOn => _status.ShowNameplate.Value = isOn).AddTo(_subscriptions);
        // Viewers, for whom me is null, follow the owner's choice, and members their own. With the
        // owner's off and the user's on, a viewer sees no names but a member does. An open closet
        // or a MediaId of 0 hides them in either case.
        return managers
            .Match.MeAsReactiveProperty.CombineLatest(
                _status.ShowNameplate,
                settings.IsShowName,
                liveClosetStatus.IsOpen,
                (me, ownerShowsNames, userShowsNames, isInCloset) =>
                    liveService.MediaId != 0 && !isInCloset && (me is null ? ownerShowsNames : userShowsNames)
            )
            .ToReadOnlyReactiveProperty()
            .AddTo(_subscriptions);
    }

    private void SetupThemeEvents()
    {
        var themes = themeManager.GetThemes();
        var timer =
            WorldStage is { AutoThemeChange: true, ThemeChangeSeconds: > 0 } && themes.Count > 0
                ? new WorldThemeTimer(WorldStage.ThemeChangeSeconds, _status.ThemeIndex.Value, static () => DateTime.Now)
                : null;
        // Called before the subscription below, so that the owner's first theme is already the one
        // for the current time. Without a timer, or on other devices, it does nothing.
        FollowClock();
        _status
            .ThemeIndex.Where(index => index >= 0 && index < themes.Count)
            .Subscribe(index => themeManager.ChangeTheme(themes[index]))
            .AddTo(_subscriptions);
        if (_isOwner)
            themeManager.OnRequestChangeTheme.Subscribe(request => _status.ThemeIndex.Value = request.ThemeIndex).AddTo(_subscriptions);
        if (timer is null)
            return;
        Observable
            .Interval(TimeSpan.FromSeconds(1))
            .Subscribe(_ =>
            {
                // Each device ticks for its own text and countdown. Tick gets the index before
                // FollowClock may move it, so it sees that move a second later.
                var beginsCountDown = timer.Tick(_status.ThemeIndex.Value);
                WorldStage.UpdateTimerText(timer.Seconds);
                if (beginsCountDown)
                    WorldStage.SpawnCountDown();
                FollowClock();
            })
            .AddTo(_subscriptions);

        void FollowClock()
        {
            if (_isOwner && timer is not null)
                _status.ThemeIndex.Value = timer.CalcCurrentThemeIndex(appDataHolder.PumloId, themes.Count);
        }
    }
}
