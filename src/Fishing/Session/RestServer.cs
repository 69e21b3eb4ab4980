namespace Tesmira.Fishing;

/// <summary>Prepares the calls to the game's REST server, and loads what the game needs before it can begin. A maintenance may delay that.</summary>
public sealed class RestServer(
    ApiManager apiManager,
    VodoAPIAdapter apiAdapter,
    MaintenanceModel maintenanceModel,
    MaintenancePresenter maintenancePresenter,
    SynchronizeCommunicator communicator,
    PlayerManager playerManager,
    LiveService liveService,
    LoadingCover loadingCover,
    CommonDialog commonDialog
) : IDisposable
{
    public bool IsInMaintenance => maintenancePresenter.IsShowingDialog;

    /// <param name="resume">Called when a maintenance has ended or been cancelled.</param>
    public MaintenancePreProcessor Open(LiveGame game, Action endGame, Action resume, CancellationToken cancel)
    {
        apiManager.Initialize(game.GameId, liveService.MediaId.Value, GameLocalizer.GetLanguageString());
        var preProcessor = new MaintenancePreProcessor(maintenanceModel);
        apiAdapter.UseTextResponsePreProcessor(preProcessor);
        apiAdapter.SetErrorFactory(ServerErrorHandler.VodoErrorToPumloError);
        apiAdapter.SetRetryPrompt(AskToRetry);
        apiAdapter.SetLoadingIndicator(() => loadingCover.Hold(takesTouches: false));
        apiAdapter.SetConnectionFailCallBack(endGame);
        apiAdapter.OnStopMultiGame.Subscribe(_ => endGame()).RegisterTo(cancel);
        maintenancePresenter.Initialize(communicator.IsOwner(), endGame, resume, cancel);
        return preProcessor;

        // A call that fails after the game's end has been abandoned, and is no error.
        async Task<bool> AskToRetry(CancellationToken question)
        {
            cancel.ThrowIfCancellationRequested();
            var retries = await commonDialog.AskToRetry(question);
            cancel.ThrowIfCancellationRequested();
            return retries;
        }
    }

    public async Task LoadTextsAndProgress(CancellationToken cancel)
    {
        GameLocalizer.MergeLocalizeStringDictionary((await apiAdapter.GetLanguageTextList(cancel)).LanguageTextList ?? []);
        await maintenancePresenter.InformMaintenances();
        if (communicator.IsOwner() || liveService.IsIncludeInCollabUsers(communicator.GetSelfPumloId()))
            playerManager.SetProgress(await apiAdapter.GetUserData(cancel));
        cancel.ThrowIfCancellationRequested();
    }

    /// <summary>Continues after the game has ended, and is never retried.</summary>
    public async Task ReportMatchResult(string matchId)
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

    public void Dispose()
    {
        maintenanceModel.Dispose();
        maintenancePresenter.Dispose();
    }
}
