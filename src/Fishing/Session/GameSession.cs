namespace Tesmira.Fishing;

/// <summary>The game once its stage exists: signs the user in, which a maintenance may delay, and ends all that uses the stage.</summary>
public sealed class GameSession(
    VodoBaseManager vodoBase,
    RestServer restServer,
    PlayerManager playerManager,
    UserAvatarService userAvatarService,
    AppFeatures app
)
{
    private bool _isHeldByMaintenance;

    /// <param name="signIn">Called when a maintenance that held the sign-in is over.</param>
    public void Open(LiveGame game, string hostName, Action endGame, Action signIn, CancellationToken cancel)
    {
        playerManager.HostNickName = hostName;
        vodoBase.EndGameCallBack = endGame;
        vodoBase.SetMaintenancePreProcessor(restServer.Open(game, endGame, Resume, cancel));

        void Resume()
        {
            if (_isHeldByMaintenance)
                signIn();
        }
    }

    /// <summary>
    /// During a maintenance it ends without a result and waits behind the maintenance dialog, if the server's response has opened one: a server
    /// that is merely unavailable announces no maintenance.
    /// </summary>
    public async Task SignIn(CancellationToken cancel)
    {
        _isHeldByMaintenance = false;
        try
        {
            await restServer.LoadTextsAndProgress(cancel);
            app.PauseAvatars();
            await vodoBase.Initialize();
        }
        catch (InMaintenanceException) when (restServer.IsInMaintenance)
        {
            _isHeldByMaintenance = true;
            return;
        }
        cancel.ThrowIfCancellationRequested();
        app.SetMainCamera(vodoBase.VodoCamera);
    }

    public void End()
    {
        if (playerManager.GetSelfVodoPlayer() is { } self)
        {
            if (playerManager.IsOwner && self.MatchStatus == MatchStatus.Exist)
                restServer.ReportMatchResult(playerManager.GetGameIdentifier()).Forget();
            if (!playerManager.IsAudience)
                userAvatarService.RefreshAsync(CancellationToken.None).Forget();
        }
        if (vodoBase != null)
        {
            vodoBase.Release();
            // Components that haven't started yet must not do so any more: their services are about to end.
            vodoBase.Owner.Active = false;
            vodoBase.Owner.Destroy();
        }
        restServer.Dispose();
        playerManager.Dispose();
    }
}
