namespace Tesmira.Features;

// Draws are revealed on stage, one after the other.
public sealed partial class AvatarPresenter
{
    [Inject]
    private readonly LiveFurnitureGachaService _liveFurnitureGachaService;

    [Inject]
    private readonly FurnitureGachaService _furnitureGachaService;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly LiveGachaService _liveGachaService;

    private void StartGacha() =>
        _gachaService
            .NowAcquired.WhereNotNull()
            .Merge(_furnitureGachaService.NowAcquired)
            .SubscribeAwait(async (draw, _) => await RevealAsync(draw), AwaitOperation.Sequential)
            .AddTo(this);

    /// <summary>A reveal that is cut short loses nothing: the prizes are owned, and an exchange is offered at the next visit.</summary>
    private async Task RevealAsync(GachaResultHolder draw)
    {
        if (_isSuspended)
            return;
        using var end = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        using var closing = _appLifecycleService.OnClosing.Subscribe(_ => end.Cancel());
        try
        {
            await _gachaService.ShowBonusAcquiredDialog(draw.AvatarGachaResult?.BonusItems ?? [], end.Token);
            await ShowGachaResultAsync(draw.RarityItems.Count, ShowAsync);
        }
        catch (OperationCanceledException) { }

        async Task ShowAsync(GiftController gift, CancellationToken cancellationToken)
        {
            // The view may have closed while the effect was on its way. A dialog in it would lead the host to a window that is gone.
            end.Token.ThrowIfCancellationRequested();
            using var showing = CancellationTokenSource.CreateLinkedTokenSource(end.Token, cancellationToken);
            IGachaResultDialog? dialog = draw.AvatarGachaResult is { } result
                ? _gachaService.RequestGachaResult(result)
                : _furnitureGachaService.ShowGachaResultDialog(draw.FurnitureGachaResult);
            if (dialog is not null)
                await gift.Owner.Require<GachaResultGift>().ShowAsync(dialog, draw.RarityItems, showing.Token);
        }
    }
}
