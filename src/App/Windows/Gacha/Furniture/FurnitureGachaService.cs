/*
 * Carries a furniture gacha from loading through payment to the result dialog. Both Init methods
 * call Begin, which resets the state, then fetch, and pass the gacha to SetGacha, which publishes
 * it and looks for draws that were never shown. A draw runs from RequestDrawConfirm through Ask
 * and DrawAsync to OnDrawn and Reveal, which announces it on NowAcquired. ShowGachaResultDialog
 * then keeps at most one current dialog in _resultDialog, and Forget releases it. Receipts in
 * PaidDraws link a request to its reveal and to the moment it counts as seen.
 */
namespace Tesmira.Features;

/// <summary>
/// Loads a furniture gacha, draws from it and shows the results. Coins, tickets and the host's pages are shared with the avatar gacha.
/// </summary>
public sealed class FurnitureGachaService(
    AppDataHolder appDataHolder,
    IConfiguration configuration,
    INativeInterfaceOutput host,
    ErrorHandler errorHandler,
    DialogFactory dialogFactory,
    UIManager uiManager,
    LiveService liveService,
    LiveFurnitureGachaService liveFurnitureGachaService,
    GachaService gachaService,
    PaidDraws paidDraws,
    RoomFurnitureMasterService masterService,
    FurnitureGachaRepository repository,
    NetworkImageFileCacheService imageCache,
    RoomService roomService,
    RoomAvatarMovementLogger movementLogger
)
{
    /// <summary>
    /// Null from Begin until loading succeeds. A change of prices publishes the same instance
    /// again, so subscribers can't take a notification for a new gacha.
    /// </summary>
    private readonly ReactiveProperty<FurnitureGacha?> _gacha = new();
    private readonly ReactiveProperty<bool> _resultDialogVisible = new();
    private readonly Subject<GachaResultHolder> _nowAcquired = new();
    private readonly Subject<Unit> _nowDecorate = new();
    private readonly Subject<PumloError> _onServerError = new();
    /// <summary>
    /// The dialog that counts as current. Callbacks of an older dialog are told apart by comparing
    /// with this reference.
    /// </summary>
    private FurnitureGachaResultDialog? _resultDialog;

    public ReactiveProperty<bool> ItemListVisible { get; } = new();
    public ReadOnlyReactiveProperty<bool> ResultDialogVisible => _resultDialogVisible;
    public long FurnitureGachaId { get; private set; }
    public ReadOnlyReactiveProperty<FurnitureGacha?> CurrentFurnitureGacha => _gacha;
    public ReadOnlyReactiveProperty<IReadOnlyList<GachaTicket>?> UserTickets => gachaService.UserTickets;

    /// <summary>The stage reveals each draw, with the dialog from <see cref="ShowGachaResultDialog"/>.</summary>
    public Observable<GachaResultHolder> NowAcquired => _nowAcquired;

    /// <summary>The user wants to place what they have won.</summary>
    public Observable<Unit> NowDecorate => _nowDecorate;

    /// <summary>The gacha has closed.</summary>
    public Observable<PumloError> OnServerError => _onServerError;

    /// <summary>Loads the gacha for its own window.</summary>
    public async Task<FurnitureGacha> InitByLaunchOptionAsync(OpeningPage page, CancellationToken cancellationToken)
    {
        // Launch options of another type give the id 0, for which ShowOddsWebView opens nothing.
        Begin(
            FurnitureGachaLaunchOption.MatchType(appDataHolder.LaunchOption)
                ? FurnitureGachaLaunchOption.GetParamFurnitureGachaId(appDataHolder.LaunchOption)
                : 0,
            cancellationToken
        );
        return SetGacha(await page.LoadAsync(FetchAsync, errorHandler, cancellationToken));
    }

    /// <summary>Loads a gacha that the user has chosen from the host's list. Null after a failure, which is shown to the user.</summary>
    public async Task<FurnitureGacha?> InitByDirectIdAsync(long furnitureGachaId, CancellationToken cancellationToken)
    {
        Begin(furnitureGachaId, cancellationToken);
        var response = await FetchAsync(cancellationToken);
        return errorHandler.Accepts(response) ? SetGacha(response.Result) : null;
    }

    public void RequestDrawConfirm(FurnitureGachaConsume? consume, CancellationToken cancellationToken)
    {
        // Does nothing without a price, before the gacha is loaded or after the caller's lifetime
        // has ended.
        if (consume is not null && _gacha.Value is { } gacha && !cancellationToken.IsCancellationRequested)
            Ask(gacha, consume, cancellationToken);
    }

    private void Ask(FurnitureGacha gacha, FurnitureGachaConsume consume, CancellationToken cancellationToken)
    {
        dialogFactory
            .MakeGachaConfirmDialog()
            .ShowDialog(gacha, consume, Confirm, () => host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaDrawConfirmDialogCancel()));
        // Runs alongside the dialog, which therefore opens without waiting for the balance.
        gachaService.FetchUserCoinAndTicketsAsync(cancellationToken).Forget();

        void Confirm()
        {
            // The confirm dialog can outlive the window or panel that opened it. A confirmation
            // that comes after that must not start a payment.
            if (cancellationToken.IsCancellationRequested)
                return;
            if (roomService.IsShowroomMode)
                movementLogger.Log(needReset: true);
            host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaDrawConfirmDialogOk((int)consume.ConsumeType, (int)consume.GachaTimes));
            DrawAsync(gacha, consume, cancellationToken).Forget();
        }
    }

    /// <summary>
    /// If the open dialog already shows this draw, it only turns to the result's page. That is how a viewer's dialog follows the owner's.
    /// </summary>
    public FurnitureGachaResultDialog? ShowGachaResultDialog(FurnitureGachaResult? result)
    {
        // An absent or empty result opens nothing and leaves an open dialog as it is.
        if (result is not { Items.Count: > 0 })
            return null;
        var mode = GachaViewModeUtil.GetMode(liveService.IsOnAir, appDataHolder.PumloId, liveService.MediaOwnerPumloId.Value);
        // The draw counts as the same if its items are equal in the same order and the dialog's
        // object still exists. If a dialog shows page 2 and the same items arrive with page 3, it
        // just turns to 3.
        if (_resultDialog != null && _resultDialog.DialogObject != null && _resultDialog.Result.Items.SequenceEqual(result.Items))
        {
            _resultDialog.UpdateResult(result.DisplayIndex);
            return _resultDialog;
        }
        // The old dialog is closed before the field takes the new one. If its Closed event arrives
        // late, Forget sees another reference and leaves the new dialog alone.
        ClearGachaResultDialog();
        var price = GetRedrawPrice(result);
        var dialog = dialogFactory.MakeFurnitureGachaResultDialog(uiManager.GachaResultGiftCanvas);
        _resultDialog = dialog;
        _resultDialogVisible.Value = true;
        // The callbacks read dialog.Result rather than the result passed in, because turning pages
        // replaces it. The redraw callback may rely on a gacha and a price: the dialog wires it
        // only with a price, and GetRedrawPrice returns none without a gacha.
        dialog.ShowDialog(
            mode,
            result,
            price,
            () => DrawOnceMore(result.Gacha!, price!),
            () => OnClosedByUser(dialog),
            Decorate,
            () => liveFurnitureGachaService.SendFurnitureGachaResultFromHost(dialog.Result)
        );
        dialog.OnShowDialog.Subscribe(OnShown).AddTo(dialog);
        dialog.Closed.Subscribe(_ => Forget(dialog)).AddTo(dialog);
        return dialog;

        // Viewers get the current page when the dialog appears, and null when it is hidden. The
        // draw is marked as seen only if the dialog appears with everything on display, so a
        // reveal that breaks off earlier leaves it unmarked.
        void OnShown(bool isShown)
        {
            liveFurnitureGachaService.SendFurnitureGachaResultFromHost(isShown ? dialog.Result : null);
            if (isShown && dialog.Result.ShowsAll)
                paidDraws.MarkSeen(dialog.Result.RequestId);
        }
    }

    public void ShowOddsWebView()
    {
        if (FurnitureGachaId > 0)
            host.SendEvent(NativeEventOutput.MakeWebViewOpenEvent($"{configuration.FurnitureGachaOddsUrlPrefix}{FurnitureGachaId}"));
    }

    public void ShowTokushouWebView() => gachaService.ShowTokushouWebView();

    /// <summary>Shows the furniture's icon. This cancels a fetch that is still running for the same image.</summary>
    public void FetchGachaItemIcon(TextureImage image, long furnitureId) =>
        FetchIconAsync(image, furnitureId, image.AcquireExclusiveToken()).Forget();

    /// <summary>
    /// Must run before FetchAsync, which reads FurnitureGachaId. Setting the gacha to null takes
    /// the old one's prices away while the new one loads, and IsFurnitureOpen is what
    /// GetRedrawPrice checks later.
    /// </summary>
    private void Begin(long furnitureGachaId, CancellationToken cancellationToken)
    {
        ClearGachaResultDialog();
        _gacha.Value = null;
        FurnitureGachaId = furnitureGachaId;
        paidDraws.IsFurnitureOpen = true;
        gachaService.FetchUserCoinAndTicketsAsync(cancellationToken).Forget();
    }

    private async Task<APIResponse<FurnitureGacha>> FetchAsync(CancellationToken cancellationToken)
    {
        // The gacha is requested only once the catalogue call has finished. The id is read after
        // that wait, so it is the one set by the latest Begin.
        await masterService.FetchAsync(forceFetch: false, cancellationToken);
        return await repository.GetFurnitureGachaAsync(FurnitureGachaId, cancellationToken);
    }

    private FurnitureGacha SetGacha(FurnitureGacha gacha)
    {
        // Published before the search for missing draws, because that search compares each receipt
        // with the current gacha.
        _gacha.Value = gacha;
        ShowMissingDrawsAsync().Forget();
        return gacha;
    }

    /// <summary>Null if the catalogue doesn't have it, or can't be loaded.</summary>
    public async Task<string?> FindFurnitureNameAsync(long furnitureId, CancellationToken cancellationToken) =>
        (await FindFurnitureAsync(furnitureId, cancellationToken))?.Name;

    /// <summary>A viewer may see a draw before any room has loaded the catalogue.</summary>
    private async Task<RoomFurnitureModel?> FindFurnitureAsync(long furnitureId, CancellationToken cancel) =>
        (masterService.Master ?? await masterService.FetchAsync(forceFetch: false, cancel)) is null
            ? null
            : masterService.GetFurnitureById(furnitureId);

    private async Task FetchIconAsync(TextureImage image, long furnitureId, CancellationToken cancel)
    {
        // Furniture that isn't found, or has an empty icon address, leaves the image untouched.
        if (await FindFurnitureAsync(furnitureId, cancel) is not { IconUrl: not "" } furniture)
            return;
        var icon = await imageCache.WaitForTextureAsync(furniture.IconUrl, cancel);
        icon.Name = $"FurnitureGacha:{furnitureId}";
        GachaImageFetcher.SetOwnedTexture(icon, image);
        // Enabled last, so the image appears only when it has its texture.
        image.Enabled = true;
    }

    /// <summary>
    /// Sends a draw under a new receipt. The receipt's request id goes to the server and later into
    /// the result, and its type, ticket and count let Reveal find the price again. The caller's
    /// token isn't given to the request: leaving the window must not abort a draw that may already
    /// be paid. It only limits the error handling.
    /// </summary>
    private async Task DrawAsync(FurnitureGacha gacha, FurnitureGachaConsume consume, CancellationToken cancel)
    {
        var (path, mediaId) = liveService.IsOnAir
            ? (FurnitureGachaRepository.DrawPath.Live, liveService.MediaId.Value)
            : (FurnitureGachaRepository.DrawPath.Normal, 0);
        var receipt = PaidDraws.NewReceipt(
            isFurniture: true,
            gacha.FurnitureGachaId,
            (int)consume.ConsumeType,
            consume.GachaTicketTypeId,
            consume.GachaTimes
        );
        await paidDraws.DrawAsync(
            receipt,
            () => repository.DrawFurnitureGachaAsync(receipt.RequestId, gacha.FurnitureGachaId, consume, path, mediaId, CancellationToken.None),
            response =>
            {
                if (response.Ok)
                    OnDrawn(gacha, receipt, response.Result);
                else
                    DrawGachaErrorHandler(response.Error, gacha, cancel);
            }
        );
    }

    /// <summary>
    /// Tickets and prices are brought up to date before Reveal, because the result looks up its
    /// price there and the dialog compares it with the tickets left.
    /// </summary>
    private void OnDrawn(FurnitureGacha gacha, DrawReceipt receipt, Api.FurnitureGachaDrawResponse reply)
    {
        SubtractTickets(receipt);
        gachaService.FetchUserCoinAndTicketsAsync(CancellationToken.None).Forget();
        // An empty list means no new prices, so the present ones stay.
        if (reply.LatestConsumes.Count > 0)
            UpdateConsumes(gacha, reply.LatestConsumes.Select(FurnitureGachaConsume.From));
        Reveal(gacha, receipt, reply);
    }

    /// <summary>Subtracts the used tickets. The response lacks the new amount, and the result offers another draw before it can be fetched.</summary>
    private void SubtractTickets(DrawReceipt receipt)
    {
        // Only the ticket type that was used changes: 3 tickets and a draw of 1 leave 2. Coin
        // draws change nothing, nor does a ticket list that hasn't been loaded. Assigning a new
        // list makes the property notify the draw buttons.
        if (receipt.ConsumeType == (int)FurnitureGachaConsumeType.Ticket && UserTickets.CurrentValue is { } tickets)
            gachaService.UserTickets.Value =
            [
                .. tickets.Select(ticket => ticket.Id == receipt.TicketTypeId ? ticket with { Amount = ticket.Amount - receipt.Times } : ticket),
            ];
    }

    /// <summary>
    /// Used for fresh and for recovered draws alike, so both reach the stage the same way. The
    /// price comes from the gacha's present list, not from what was paid, and is null if the list
    /// no longer has it. The dialog then offers no redraw.
    /// </summary>
    private void Reveal(FurnitureGacha gacha, DrawReceipt receipt, Api.FurnitureGachaDrawResponse reply)
    {
        var result = FurnitureGachaResult.Setup(gacha.Items, reply.GachaResult);
        _nowAcquired.OnNext(
            new(
                result with
                {
                    RequestId = receipt.RequestId,
                    Gacha = gacha,
                    Price = gacha.FindConsume((FurnitureGachaConsumeType)receipt.ConsumeType, receipt.Times, receipt.TicketTypeId),
                }
            )
        );
    }

    /// <summary>Reveals draws whose response was lost or whose reveal was interrupted. Those of another gacha wait until that is opened.</summary>
    private Task ShowMissingDrawsAsync() =>
        paidDraws.FindMissingAsync<Api.FurnitureGachaDrawResponse>(
            isFurniture: true,
            (receipt, reply) =>
            {
                // The gacha may have changed while the search ran, so the current one is compared
                // with each receipt at this point.
                if (_gacha.Value is { } gacha && gacha.FurnitureGachaId == receipt.GachaId)
                    Reveal(gacha, receipt, reply);
            }
        );

    /// <summary>
    /// A closed gacha is announced on OnServerError with a message of its own, and a lack of coins
    /// leads to the purchase view. Other errors are shown and followed by a reload.
    /// </summary>
    private void DrawGachaErrorHandler(PumloError error, FurnitureGacha gacha, CancellationToken cancel)
    {
        if (error.Code == ServerErrorCode.FurnitureGachaIdNotAvailableNow)
            _onServerError.OnNext(error with { Message = Localizer.GetString(Label.GachaIdNotAvailableNow) });
        else if (error.Code == ServerErrorCode.FurnitureGachaCoinIsNotEnough)
            gachaService.ShowPurchaseView(coinNotEnough: true);
        else
            ShowErrorAndReloadAsync(error, gacha, cancel).Forget();
    }

    /// <summary>If the response was lost, the draw may have been paid, and is shown. If it was refused, the prices may have changed.</summary>
    private async Task ShowErrorAndReloadAsync(PumloError error, FurnitureGacha gacha, CancellationToken cancel)
    {
        if (await errorHandler.ThrowError(error).WaitAsync(cancel) != ErrorHandleResult.CanRecover)
            return;
        gachaService.FetchUserCoinAndTicketsAsync(cancel).Forget();
        ShowMissingDrawsAsync().Forget();
        // If this request fails, the old prices stay.
        if (await repository.GetFurnitureGachaAsync(gacha.FurnitureGachaId, cancel) is { Ok: true, Result: var latest })
            UpdateConsumes(gacha, latest.Consumes);
    }

    /// <summary>Updates the prices, including those on screen.</summary>
    private void UpdateConsumes(FurnitureGacha gacha, IEnumerable<FurnitureGachaConsume> latest)
    {
        // The gacha is changed in place. Assigning the same instance to Value would notify nobody,
        // since it equals the current value, so OnNext is used to push it. If another gacha has
        // been opened meanwhile, its subscribers aren't disturbed.
        gacha.UpdateConsumes(latest);
        if (ReferenceEquals(_gacha.Value, gacha))
            _gacha.OnNext(gacha);
    }

    /// <summary>
    /// After the last ticket, drawing again costs coins. It isn't offered where the user has opened another gacha before they saw this draw.
    /// </summary>
    private FurnitureGachaConsume? GetRedrawPrice(FurnitureGachaResult result)
    {
        // A result without a gacha can't be drawn again from here. The same goes for a result
        // whose gacha is no longer the open one.
        if (result.Gacha is not { } gacha || !paidDraws.IsFurnitureOpen || gacha.FurnitureGachaId != FurnitureGachaId)
            return null;
        // After a draw with 1 ticket and none left, 0 < 1 holds and the price of one coin draw is
        // offered. With 1 ticket left, the ticket price stays. If the gacha has no such coin
        // price, the ticket price is kept rather than none.
        return
            result.Price is { ConsumeType: FurnitureGachaConsumeType.Ticket } paid
            && GachaTicket.FindAmountByTypeId(UserTickets.CurrentValue, paid.GachaTicketTypeId) < paid.GachaTimes
            ? gacha.FindConsume(FurnitureGachaConsumeType.Coin, 1, 0) ?? paid
            : result.Price;
    }

    /// <summary>
    /// Ten at once is confirmed again, while a single draw starts right away. Neither is bound to a
    /// window's lifetime.
    /// </summary>
    private void DrawOnceMore(FurnitureGacha gacha, FurnitureGachaConsume price)
    {
        if (price.Is10Ren)
            Ask(gacha, price, CancellationToken.None);
        else
            DrawAsync(gacha, price, CancellationToken.None).Forget();
    }

    /// <summary>
    /// Forget comes first, so the dialog is released before a redraw or decorating follows. The
    /// inventory is fetched again only while a room runs with a loaded catalogue, so that the room
    /// learns of the new furniture.
    /// </summary>
    private void OnClosedByUser(FurnitureGachaResultDialog dialog)
    {
        Forget(dialog);
        if (roomService.IsRunning.CurrentValue && masterService.Master is not null)
            NetworkUtil.SilentRetryAsync(masterService.GetMyInventoryAsync, errorHandler, CancellationToken.None).Forget();
    }

    private void Decorate()
    {
        // Subscribers run within this call, so a panel that slid in is closed before build mode
        // starts.
        _nowDecorate.OnNext(default);
        if (roomService.IsRunningInLive.CurrentValue)
            roomService.IsBuildMode.Value = true;
    }

    private void ClearGachaResultDialog()
    {
        if (_resultDialog != null)
            _resultDialog.Close();
    }

    /// <summary>However the dialog was closed, the viewers' dialogs close too.</summary>
    private void Forget(FurnitureGachaResultDialog dialog)
    {
        // A close by the user gets here twice, from OnClosedByUser and from Closed. The second
        // time the field no longer holds this dialog, so nothing is repeated. The check also keeps
        // a replaced dialog from clearing its successor.
        if (!ReferenceEquals(_resultDialog, dialog))
            return;
        _resultDialog = null;
        _resultDialogVisible.Value = false;
        liveFurnitureGachaService.SendFurnitureGachaResultFromHost(null);
    }
}
