/*
 * Takes a rare catch through its celebration and the unlocks that follow, and brings the UI back
 * even if the scene fails or is cancelled. OpenBellwickFishResult keeps its cancellation source in
 * _closeCelebration, which RequestBellwickCancel cancels to close the scene from outside. The
 * catcher's own device also pauses the footer medals, shows the picture book gauge and ends with
 * the coin effect.
 */
namespace Tesmira.Fishing;

// A rare catch is celebrated on every device, whoever made it.
public sealed partial class FishResultPresenter
{
    private CancellationTokenSource? _closeCelebration;

    /// <summary>Fires at every request to close, even if nothing is celebrated.</summary>
    public Subject<bool> OnBellwickClosed { get; } = new();

    public void RequestBellwickCancel()
    {
        _closeCelebration?.Cancel();
        OnBellwickClosed.OnNext(true);
    }

    public async Task OpenBellwickFishResult(FishCatch fishCatch, CancellationToken ct)
    {
        var close = new CancellationTokenSource();
        _closeCelebration = close;
        var catcher = fishCatch.UserId ?? "";
        var isOwn = playerManager.IsOwnSelfVodoPlayerPumloId(catcher);
        stage.CollabBonus.ForEach(mark => mark.Active = false);
        var blocking = View?.IncrementUIBlockingCount();
        if (isOwn)
            PauseFooterMedals(fishCatch);
        try
        {
            await celebration.Play(fishCatch, CreateResultItem(fishCatch, footer.CurrentMedalNum), isOwn, close, ct);
            if (isOwn)
                await cutSceneController.DisplayPictureBookProgressGauge(fishCatch);
            await PlayUnlocks(fishCatch, ct);
        }
        finally
        {
            blocking?.Dispose();
            View?.ShowAllUIViews().Forget();
            // Not awaited, so its 0.6 second delay doesn't hold up the caller. With ct cancelled
            // it stops before any share boards open.
            AddChoka(fishCatch, 0.6f, ct).Forget();
        }
        if (!isOwn)
            return;
        soundManager.PlaySE(VodoSoundNames.SeResultMedal03);
        PlayCoinGetParticle(ct).Forget();
    }

    public Task PlayCoinGetParticle(CancellationToken ct)
    {
        var coins = stage.CoinGetParticles[0];
        coins.Owner.Restart();
        coins.Play();
        // Ends as soon as either flag drops.
        return App.Frame.Until(() => !coins.Running || !coins.IsPlaying, ct);
    }
}
