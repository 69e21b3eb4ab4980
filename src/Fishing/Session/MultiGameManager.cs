namespace Tesmira.Fishing;

/// <summary>Starts the fishing game in a live, rests the app's features that would disturb it, and gives all back at its end.</summary>
public sealed class MultiGameManager(
    AppDataHolder appDataHolder,
    MultiGameService multiGameService,
    MultiGameClientService clientService,
    MultiGameResourceManager resourceManager,
    MultiGameAvatarService avatarService,
    MatchManager matchManager,
    SynchronizeCommunicator communicator,
    LiveService liveService,
    AvatarEmoteService avatarEmoteService,
    CollabHelperService collabHelperService,
    GiftManagerService giftManagerService,
    UserAvatarService userAvatarService,
    MainCameraService mainCameraService,
    ApiManager apiManager,
    VodoAPIAdapter apiAdapter,
    VodoDedicatedGameService dedicatedGameService,
    VodoResourceManager vodoResourceManager,
    DownloadImageManager downloadImageManager,
    SoundManager soundManager,
    PlayerManager playerManager,
    SynchronizedViewManager viewManager,
    MaintenanceModel maintenanceModel,
    MaintenancePresenter maintenancePresenter,
    AreaChangePhaseNotification areaChangePhaseNotification,
    SplashPresenter splashPresenter
) : IMultiGameManager
{
    private readonly Subject<Unit> _onQuit = new();
    private readonly CancellationTokenSource _end = new();
    private LiveGamingMedia _media = new();
    private VodoBaseManager? _vodoBase;
    private bool _isHeldByMaintenance;

    public Observable<Unit> OnQuit => _onQuit;

    public void Start(LiveGamingMedia media, LiveGame game)
    {
        _media = media;
        Run(() => StartAsync(game, _end.Token)).Forget();
    }

    public void ForceEndGame()
    {
        if (!_end.IsCancellationRequested)
            multiGameService.StopMultiGame(forceQuit: false);
    }

    public void RestartGame() => matchManager.End();

    public void StopGame()
    {
        Release();
        _onQuit.OnNext(default);
        _onQuit.OnCompleted();
    }

    public void Release()
    {
        if (_end.IsCancellationRequested)
            return;
        _end.Cancel();
        try
        {
            EndSession();
        }
        finally
        {
            GiveAppBack();
        }
    }

    /// <summary>
    /// A start that fails ends the game, and the user is told. One that meets a maintenance waits behind that dialog, if the server's
    /// answer has brought one: a server that is merely unavailable names no maintenance.
    /// </summary>
    private async Task Run(Func<Task> start)
    {
        try
        {
            await start();
        }
        catch (InMaintenanceException) when (maintenancePresenter.IsShowingDialog)
        {
            _isHeldByMaintenance = true;
        }
        catch (Exception error)
        {
            if (!_end.IsCancellationRequested)
                _onQuit.OnCompleted(error);
        }
    }

    private async Task StartAsync(LiveGame game, CancellationToken cancel)
    {
        if (giftManagerService.GiftManager.OrNull() is { } gifts)
            gifts.Initialized.Subscribe(_ => gifts.SetPauseState(true)).RegisterTo(cancel);
        // Loads while the relay answers.
        var loading = resourceManager.LoadAssetAsync<ObjectTemplate>(game.ServiceName, "Prefabs/VodoBase.prefab", cancel);
        await GameLocalizer.Initialize(game.ServiceName, resourceManager, ["en", "ja"], cancel);
        // Before the relay answers, which may take a while.
        splashPresenter.InitializeSplash();
        await communicator.Initiallize(game, _media.OwnerStreamer.PumloId, [.. liveService.CollabUsers], cancel);
        cancel.ThrowIfCancellationRequested();
        communicator.ReleaseFunc = Release;
        viewManager.Init();
        vodoResourceManager.OnError = ForceEndGame;
        soundManager.ServiceName = game.ServiceName;
        vodoResourceManager.ServiceName = game.ServiceName;

        var template = await loading;
        cancel.ThrowIfCancellationRequested();
        var vodoBase = resourceManager.InstantiatePrefab(template);
        _vodoBase = vodoBase != null ? vodoBase.Require<VodoBaseManager>() : throw new InvalidOperationException("The fishing game is incomplete.");
        _vodoBase.EndGameCallBack = ForceEndGame;

        apiManager.Initialize(game.GameId, liveService.MediaId.Value, GameLocalizer.GetLanguageString());
        var preProcessor = new MaintenancePreProcessor(maintenanceModel);
        _vodoBase.SetMaintenancePreProcessor(preProcessor);
        apiAdapter.UseTextResponsePreProcessor(preProcessor);
        apiAdapter.SetErrorFactory(ServerErrorHandler.VodoErrorToPumloError);
        apiAdapter.SetRetryPrompt(ct => cancel.IsCancellationRequested ? Task.FromResult(false) : CommonDialog.Instance.AskToRetry(ct));
        apiAdapter.SetConnectionFailCallBack(ForceEndGame);
        apiAdapter.OnStopMultiGame.Subscribe(_ => ForceEndGame()).RegisterTo(cancel);
        maintenancePresenter.Initialize(communicator.IsOwner(), ForceEndGame, ResumeStart, cancel);
        await SignInAsync(cancel);
    }

    private async Task SignInAsync(CancellationToken cancel)
    {
        GameLocalizer.MergeLocalizeStringDictionary((await apiAdapter.GetLanguageTextList(cancel)).LanguageTextList ?? []);
        await maintenancePresenter.InformMaintenances();
        var self = appDataHolder.PumloId;
        if ((communicator.IsOwner() || liveService.IsIncludeInCollabUsers(self)) && (await apiAdapter.GetUserData(cancel)).LevelInfo is { } level)
        {
            playerManager.SetUserNeedExp(self, level.NeedExp);
            playerManager.SetUserExp(self, level.Exp);
            playerManager.SetUserLevel(self, level.Level);
            playerManager.SetNextRewardMedal(self, level.NextLevelRewardMedal);
        }
        cancel.ThrowIfCancellationRequested();
        collabHelperService.IsActive.Value = false;
        avatarEmoteService.IsActive.Value = false;
        playerManager.HostNickName = _media.OwnerStreamer.Nickname;
        await _vodoBase!.Initialize();
        cancel.ThrowIfCancellationRequested();
        mainCameraService.SetMainCamera(_vodoBase.VodoCamera);
    }

    private void ResumeStart()
    {
        if (!_isHeldByMaintenance)
            return;
        _isHeldByMaintenance = false;
        Run(() => SignInAsync(_end.Token)).Forget();
    }

    private void EndSession()
    {
        if (playerManager.GetSelfVodoPlayer() is { } self)
        {
            if (playerManager.IsOwner && self.MatchStatus == MatchStatus.Exist)
                ReportMatchResultAsync(playerManager.GetGameIdentifier()).Forget();
            if (!playerManager.IsAudience)
                userAvatarService.FetchUserAvatarsAsync(CancellationToken.None).Forget();
        }
        splashPresenter.Dispose();
        viewManager.Dispose();
        if (_vodoBase != null)
        {
            _vodoBase.Release();
            _vodoBase.Owner.Destroy();
        }
        matchManager.End();
        matchManager.Dispose();
        maintenanceModel.Dispose();
        maintenancePresenter.Dispose();
        areaChangePhaseNotification.Dispose();
        clientService.Close();
        resourceManager.Dispose();
        communicator.Dispose();
        dedicatedGameService.Dispose();
        playerManager.Dispose();
        downloadImageManager.Dispose();
    }

    private void GiveAppBack()
    {
        mainCameraService.Reset();
        collabHelperService.IsActive.Value = true;
        avatarEmoteService.IsActive.Value = true;
        avatarService.Clear();
        avatarService.ShouldDisableTracker.Value = false;
        soundManager.StopBGM();
        soundManager.Dispose();
        if (giftManagerService.GiftManager != null)
            giftManagerService.GiftManager.SetPauseState(false);
    }

    /// <summary>Outlives the game, and is never tried again.</summary>
    private async Task ReportMatchResultAsync(string matchId)
    {
        try
        {
            await apiAdapter.SendMatchResult(matchId, endState: 0);
        }
        catch (Exception error)
        {
            App.Log.Warning($"The end of the match was not reported: {error.Message}");
        }
    }
}
