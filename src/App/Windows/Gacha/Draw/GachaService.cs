namespace Tesmira.Features;

/// <summary>The gachas on offer and the one that is chosen, and each draw from the confirmation to the result.</summary>
public sealed partial class GachaService(
    AppDataHolder appDataHolder,
    IConfiguration configuration,
    Preference preference,
    INativeInterfaceOutput host,
    ErrorHandler errorHandler,
    DialogFactory dialogFactory,
    PartsMasterService partsMasterService,
    LiveService liveService,
    LiveClosetService liveClosetService,
    CoinService coinService,
    LiveClosetStatus liveClosetStatus,
    GachaRepository repository,
    GachaImageFetcher imageFetcher,
    PaidDraws paidDraws,
    GachaResultDialogs resultDialogs
)
{
    private readonly Subject<Unit> _nowWorn = new();
    private readonly Subject<Unit> _revealed = new();
    private readonly Subject<PumloError> _onServerError = new();
    private readonly SerialDisposable _waitingForTickets = new();
    private IReadOnlyList<GachaBonus> _bonuses = [];
    private IReadOnlyList<GachaRarityGuarantee> _guarantees = [];
    private (IReadOnlyList<int>? Ids, string? GroupId) _requested;
    private Gacha? _selected;
    private CancellationTokenSource? _loading;

    /// <summary>Null while they are loaded.</summary>
    public ReactiveProperty<IReadOnlyList<Gacha>?> Gachas { get; } = new();

    /// <summary>Null until they are known.</summary>
    public ReactiveProperty<IReadOnlyList<GachaTicket>?> UserTickets { get; } = new();

    /// <summary>The newest draw. The stage reveals it, with the dialog from <see cref="RequestGachaResult"/>.</summary>
    public ReactiveProperty<GachaResultHolder?> NowAcquired { get; } = new();
    public ReactiveProperty<GachaNextReward?> NextReward { get; } = new();

    /// <summary>Whether a draw waits for the user to choose its colours.</summary>
    public ReactiveProperty<bool> HasUndetermined { get; } = new();
    public Observable<Unit> NowWorn => _nowWorn;

    /// <summary>The reveal of a draw is over, and its result closed.</summary>
    public Observable<Unit> Revealed => _revealed;

    /// <summary>The colours that the user is choosing. They may leave in the middle, such as for a call, and go on with the choice afterwards.</summary>
    public GachaResult? Choice { get; set; }

    /// <summary>The gacha or its price is no longer available. The window that shows it tells the user, and leaves the gacha.</summary>
    public Observable<PumloError> OnServerError => _onServerError;

    public void SetupIdsAndGroupId(IReadOnlyList<int>? ids, string? groupId) => _requested = (ids, groupId);

    /// <param name="page">The loading page of the window that shows the gachas.</param>
    public void Init(OpeningPage page)
    {
        paidDraws.IsFurnitureOpen = false;
        coinService.Init();
        Gachas.Value = null;
        OpenAsync().Forget();
        FetchUserCoinAndTicketsAsync(CancellationToken.None).Forget();

        async Task OpenAsync()
        {
            GoOn(await page.LoadAsync(repository.GetGachaListAsync, errorHandler, CancellationTokenSourceHelper.Recreate(ref _loading)));
            await ShowMissingDrawsAsync();
        }
    }

    public Gacha? GetGacha(int gachaId) => Gachas.Value?.FirstOrDefault(gacha => gacha.Id == gachaId);

    public Gacha? SelectGachaByOriginal(Original original)
    {
        _selected =
            original == Original.Undefined
                ? null
                : Gacha.FindByGroupIdOrIds(Gacha.GetAvailableGachaListByOriginal(Gachas.Value, $"{original}"), _requested.GroupId, _requested.Ids);
        UpdateRewards();
        return _selected;
    }

    public List<IPartsSetIdAndColor> GetAutoTryOnList() => [.. _selected?.AutoTryOnPartsSets ?? []];

    /// <summary>Returns the item's parts set for the right body, with its data from the catalogue.</summary>
    public GachaPartsSet? GetPreferredPartsSet(GachaItem? item) => item is null ? null : FindPreferredPartsSet(item.PartsSets, item.Original);

    /// <summary>Asks for confirmation, and draws. A draw with tickets waits until the user has enough; a later request replaces it.</summary>
    public void RequestGachaDrawConfirm(Gacha? gacha, bool is10Ren, int consumeTypeType)
    {
        if (gacha is null)
            return;
        _waitingForTickets.Disposable = UserTickets
            .Select(tickets => gacha.SelectConsumeType(tickets, is10Ren, consumeTypeType))
            .WhereNotNull()
            .Take(1)
            .Subscribe(Confirm);
        FetchUserCoinAndTicketsAsync(CancellationToken.None).Forget();

        void Confirm(GachaConsumeType consumeType) =>
            dialogFactory
                .MakeGachaConfirmDialog()
                .ShowDialog(gacha, consumeType, Draw, () => host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaDrawConfirmDialogCancel()));

        void Draw(GachaConsumeType consumeType)
        {
            host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaDrawConfirmDialogOk(consumeType.Type, consumeType.Times));
            DrawAsync(gacha, consumeType).Forget();
        }
    }

    public GachaResultDialog? RequestGachaResult(GachaResult result) => ShowGachaResultDialog(result with { Price = GetRedrawPrice(result) });

    /// <summary>Opens the result dialog, or updates it: a viewer's follows the owner's.</summary>
    public GachaResultDialog? ShowGachaResultDialog(GachaResult? result) =>
        result is { Items.Count: > 0 } ? resultDialogs.Show(result, isConfirmed => DrawOnceMore(result, isConfirmed), WearItemNowDrawn) : null;

    public void NotifyRevealed() => _revealed.OnNext(Unit.Default);

    /// <summary>Asks the host for the coins, which come with its state, and the server for the tickets, which all gachas share.</summary>
    public async Task FetchUserCoinAndTicketsAsync(CancellationToken cancellationToken)
    {
        host.SendEvent(NativeEventOutput.MakeStateRequestUpdateEvent());
        if (await paidDraws.ReadTicketsAsync(cancellationToken) is { Ok: true, Result: var tickets })
            UserTickets.Value = tickets.Count > 0 ? tickets : [new(GachaTicket.NormalId, Localizer.GetString(Label.GachaTicket), 0)];
    }

    /// <summary>
    /// After the last ticket, drawing again costs coins. It isn't offered where the user has opened another gacha before they saw this draw.
    /// </summary>
    private GachaConsumeType? GetRedrawPrice(GachaResult result)
    {
        if (result.Gacha is not { } gacha || !IsOpen(gacha))
            return null;
        return result.Price is { CanConsumeTicket: true } price
            ? gacha.SelectConsumeType(UserTickets.Value, price.Is10Ren, GachaConsumeType.TypeTicket)
                ?? gacha.SelectConsumeType(UserTickets.Value, price.Is10Ren, GachaConsumeType.TypeCoin)
            : result.Price;
    }

    private bool IsOpen(Gacha gacha) =>
        !paidDraws.IsFurnitureOpen && Gacha.FindByGroupIdOrIds([gacha], _requested.GroupId, _requested.Ids) is not null;

    /// <summary>A draw that a call has interrupted is revealed on, unless the user has settled its colours elsewhere meanwhile.</summary>
    private void GoOn(GachaRepository.GachaListResponse list)
    {
        var draw = App.UnsavedWork.TakeUp<InterruptedDraw>()?.Result;
        if (draw is null || (draw.ExchangeGroups.Count > 0 && !list.HasUndetermined))
        {
            UpdateGachas(list);
            return;
        }
        using (paidDraws.HoldUnderWay(draw.RequestId))
            UpdateGachas(list);
        NowAcquired.Value = new(draw);
    }

    private void UpdateGachas(GachaRepository.GachaListResponse list)
    {
        _bonuses = list.BonusList;
        _guarantees = list.RarityGuaranteeList;
        UpdateHasUndetermined(list.HasUndetermined);
        Gachas.Value = list.GachaList;
        UpdateRewards();
    }

    private GachaPartsSet? FindPreferredPartsSet(IEnumerable<GachaPartsSet> partsSets, string original)
    {
        foreach (var entry in partsSets)
            if (
                partsMasterService.FindPartsSetByIdUnsafe(entry.Id) is { } partsSet
                && (
                    original == nameof(Original.Undefined)
                    || partsSet.CategoryEnum is PartsSetCategory.Background or PartsSetCategory.Floor or PartsSetCategory.AvatarEmote
                    || OriginalUtil.IsContainsOriginal(partsSet.CodeName, original)
                )
            )
            {
                entry.PartsSet = partsSet;
                return entry;
            }
        return null;
    }

    private void UpdateRewards()
    {
        if (_selected is null)
            return;
        foreach (var bonus in _bonuses.SelectMany(static set => set.BonusItems).Where(static bonus => bonus.Type == GachaBonusItem.TypeAvatarItem))
        {
            var thumbnail = FindPreferredPartsSet(bonus.PartsSets, nameof(Original.Undefined));
            bonus.PartsSetForThumbnail = thumbnail?.PartsSet;
            bonus.ColorIdForThumbnail = thumbnail?.ColorId;
        }
        NextReward.Value = GachaNextReward.CreateGachaNextBonus(_selected, _bonuses, _guarantees);
    }

    private Task DrawAsync(Gacha gacha, GachaConsumeType consumeType)
    {
        var (path, mediaId) = liveService.IsOnAir ? (GachaRepository.DrawPath.Live, liveService.MediaId.Value) : (GachaRepository.DrawPath.Normal, 0);
        var guarantees = _guarantees
            .FirstOrDefault(set => set.SetId == gacha.RarityGuaranteeSetId)
            ?.GetNextDrawRarityGuarantees(gacha.UserDrawCountByGroup, consumeType.Times);
        var receipt = PaidDraws.NewReceipt(isFurniture: false, gacha.Id, consumeType.Type, consumeType.TicketTypeId, consumeType.Times);
        return paidDraws.DrawAsync(
            receipt,
            () => repository.DrawGachaAsync(receipt.RequestId, gacha.Id, consumeType, path, mediaId, guarantees, CancellationToken.None),
            response =>
            {
                if (response.Ok)
                    OnDrawn(gacha, receipt, response.Result);
                else
                    DrawGachaErrorHandler(response.Error, consumeType);
            }
        );
    }

    private void OnDrawn(Gacha gacha, DrawReceipt receipt, Api.GachaDrawResponse reply)
    {
        host.SendEvent(NativeEventOutput.MakeStateRequestUpdateEvent());
        UserTickets.Value = [.. reply.UserGachaTickets.Select(GachaTicket.From)];
        Gacha.UpdateGacha(Gachas.Value, reply.GachaList.Select(DrawnGachaDifference.From));
        Gacha.UpdateUserDrawCountByGroup(Gachas.Value, gacha.GroupId, (int)reply.UserDrawCount);

        // A paid draw is shown even while the list of gachas is being reloaded.
        Reveal(GetGacha(gacha.Id) ?? gacha, receipt, reply);
    }

    private void Reveal(Gacha gacha, DrawReceipt receipt, Api.GachaDrawResponse reply)
    {
        liveClosetStatus.NeedFetchUserAvatars = true;

        // If there are colours to choose, no receipt has to be kept: the servers offer the choice again until it is made.
        if (reply.GachaResult.Count == 0 || reply.GachaExchangeGroups.Count > 0)
            paidDraws.MarkSeen(receipt.RequestId);
        if (reply.GachaResult.Count == 0)
            return;
        if (_selected is null || _selected.GroupId == gacha.GroupId)
            _selected = gacha;
        UpdateRewards();
        var result = GachaResult.Setup(
            gacha.Original,
            gacha.Items,
            gacha.IsColorExchangeable,
            reply.GachaResult,
            reply.GachaExchangeGroups,
            _bonuses,
            reply.GachaBonusItems,
            NextReward.Value
        );
        NowAcquired.Value = new(
            result with
            {
                RequestId = receipt.RequestId,
                Gacha = gacha,
                Price = gacha.FindConsumeType(receipt.ConsumeType, receipt.TicketTypeId, receipt.Times),
            }
        );
    }

    /// <summary>Reveals draws whose response was lost, or whose reveal was interrupted.</summary>
    private Task ShowMissingDrawsAsync() =>
        paidDraws.FindMissingAsync<Api.GachaDrawResponse>(
            isFurniture: false,
            (receipt, reply) =>
            {
                if (GetGacha((int)receipt.GachaId) is { } gacha && reply.GachaExchangeGroups.Count == 0)
                    Reveal(gacha, receipt, reply);
                else
                    paidDraws.MarkSeen(receipt.RequestId);
            }
        );

    private void DrawGachaErrorHandler(PumloError error, GachaConsumeType consumeType)
    {
        if (error.Code == ServerErrorCode.GachaIdNotAvailableNow)
            ReportError(Label.GachaIdNotAvailableNow);
        else if (error.Code == ServerErrorCode.GachaConsumeTypeNotAvailableNow)
            ReportError(Label.GachaPurchaseConfirmAlertTitleDiscountUpdate);
        else if (error.Code != ServerErrorCode.GachaCoinOrTicketIsNotEnough || consumeType.CanConsumeTicket)
            ShowErrorAndReloadAsync(error).Forget();
        else if (consumeType.Type == GachaConsumeType.TypeCoin)
            ShowPurchaseView(coinNotEnough: true);

        void ReportError(string label) => _onServerError.OnNext(error with { Message = Localizer.GetString(label) });
    }

    /// <summary>If the response was lost, the draw may have been paid. Then it is shown, or its colours are offered, before another try.</summary>
    private async Task ShowErrorAndReloadAsync(PumloError error)
    {
        if (await errorHandler.ThrowError(error).WaitAsync(CancellationToken.None) != ErrorHandleResult.CanRecover)
            return;
        liveClosetStatus.NeedFetchUserAvatars = true;
        FetchUserCoinAndTicketsAsync(CancellationToken.None).Forget();
        var cancel = CancellationTokenSourceHelper.Recreate(ref _loading);
        if (await NetworkUtil.SilentRetryAsync(repository.GetGachaListAsync, errorHandler, cancel) is { Ok: true, Result: var list })
            UpdateGachas(list);
        await ShowMissingDrawsAsync();
    }

    /// <summary>A single draw begins at once; ten draws need a confirmation, unless the user has just given it.</summary>
    private void DrawOnceMore(GachaResult result, bool isConfirmed)
    {
        if (result is not { Gacha: { } gacha, Price: { } price })
            return;
        if (price.Is10Ren && !isConfirmed)
            RequestGachaDrawConfirm(gacha, is10Ren: true, price.Type);
        else
            DrawAsync(gacha, price).Forget();
    }

    private void WearItemNowDrawn(IReadOnlyList<GachaItem> items)
    {
        if (items.Count == 0)
            return;
        _nowWorn.OnNext(Unit.Default);
        liveClosetService.WearPartsSetList([.. items.Select(GetPreferredPartsSet).OfType<GachaPartsSet>()], CancellationToken.None).Forget();
    }
}
