/*
 * Connects the closet to a gacha or a shop, chosen by the launch option in OnStart. In a gacha,
 * the loaded gachas and the selected body decide which one goes into CustomMode; each reveal leads
 * to OfferToKeepOnAsync, which refreshes the user's items and settles whether the won ones stay
 * on. In a shop, the service's shop goes into CustomMode, and cart events from the native side
 * take items off or put them on. _wornPrizes carries an unanswered question from one opening to
 * the next: a gacha launch keeps it, another launch clears it.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Features;

/// <summary>Lets the user try on in the closet what a gacha or a shop offers, and then draw or buy it.</summary>
public sealed class ClosetOffers : Component
{
    [Authored]
    private readonly ClosetView _closetView;

    [Authored]
    private readonly OpeningPage _opening;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetNavigator _navigator;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly WornPrizes _wornPrizes;

    [Inject]
    private readonly CoinService _coinService;

    [Inject]
    private readonly AvatarShopService _avatarShopService;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly NativeEventInputBroadcaster _broadcaster;

    [Inject]
    private readonly LiveClosetService _liveClosetService;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly PaidDraws _paidDraws;

    private bool IsGachaLaunch => GachaLaunchOption.MatchType(_appDataHolder.LaunchOption);

    /// <summary>Whether a draw or the question after it goes on here, such as after a call. Samples would mix with what the user has won.</summary>
    private bool GoesOn => _paidDraws.IsAnyUnderWay || _wornPrizes.InQuestion.Count > 0;

    /// <summary>The items that the avatar wears when the closet opens.</summary>
    public IReadOnlyList<IPartsSetIdAndColor> AutoTryOnList =>
        _closetService.IsModeGacha ? (GoesOn ? [] : _gachaService.GetAutoTryOnList())
        : _closetService.IsModeAvatarShop ? _avatarShopService.GetAutoTryOnList()
        : [];

    protected override void OnStart()
    {
        if (IsGachaLaunch)
            StartGacha();
        else
            // Whoever has dressed since isn't asked about the last prizes any more.
            _wornPrizes.Clear();
        if (AvatarShopLaunchOption.MatchType(_appDataHolder.LaunchOption))
            StartShop();
        _closetView.OnClickShopTerm.Subscribe(_ => _gachaService.ShowTokushouWebView()).AddTo(this);
        _closetView.OnClickShopPurchaseHistory.Subscribe(_ => _gachaService.ShowPurchaseHistoryView()).AddTo(this);
        _gachaService.OnServerError.Subscribe(error => ShowErrorAndLeaveAsync(error).Forget()).AddTo(this);
        _gachaService
            .HasUndetermined.Where(static isWaiting => isWaiting)
            .Subscribe(_ => ShowGachaUndeterminedDialogAsync(Lifetime).Forget())
            .AddTo(this);
    }

    private void StartGacha()
    {
        _gachaService.SetupIdsAndGroupId(
            GachaLaunchOption.GetIds(_appDataHolder.LaunchOption),
            GachaLaunchOption.GetGroupId(_appDataHolder.LaunchOption)
        );
        _wornPrizes.KeepInQuestion();
        _gachaService.Init(_opening);
        // Runs on a new list of gachas and on a new body, once both have arrived. The ids are
        // saved and reported ahead of CombineLatest, so this happens once per list and not again
        // for each change of body.
        _gachaService
            .Gachas.WhereNotNull()
            .Do(gachas => _gachaService.SaveLocalAndSendEventDisplayedGachaIds([.. gachas.Select(static gacha => gacha.Id)]))
            .CombineLatest(_closetService.SelectedOriginal.Where(static body => body != Original.Undefined), static (_, body) => body)
            .Where(_ => _closetService.IsModeGacha)
            .Subscribe(body => ShowGachaAsync(_gachaService.SelectGachaByOriginal(body)).Forget())
            .AddTo(this);
        // Passes over the first value, so only later acquisitions count. The gacha on show is then
        // looked up again by its id and published anew, without the notice and the question of
        // ShowGachaAsync. While no gacha is shown, nothing happens.
        _gachaService
            .NowAcquired.Skip(1)
            .Select(_ => _closetService.CustomMode.Value.GachaOne)
            .WhereNotNull()
            .Subscribe(gacha => _closetService.CustomMode.OnNext(new(ClosetMode.Gacha, _gachaService.GetGacha(gacha.Id))))
            .AddTo(this);
        _gachaService.Revealed.Subscribe(_ => OfferToKeepOnAsync(Lifetime).Forget()).AddTo(this);
        // Between the user's yes and the end of the reveal, the back key would close the window, and undo it.
        App.Frame.Watch(() => _wornPrizes.StaysOn).HoldWhile(() => _loadingCover.Hold(takesTouches: false, canLeave: false)).AddTo(this);
    }

    /// <summary>The avatar is wearing what was won. One answer keeps it on, perhaps given with the colours, and takes off what was only tried on.</summary>
    private async Task OfferToKeepOnAsync(CancellationToken cancellationToken)
    {
        // Three cases follow. True refreshes under the loading cover and then wears the prizes,
        // false refreshes and only clears the record, and null means that the question is still to
        // be asked below.
        var answer = _wornPrizes.TakeAnswer();
        // Whoever has already said yes waits until it is saved.
        if (answer == true)
            await _loadingCover.ShowWhileAsync(RefreshAsync, cancellationToken);
        else
            await RefreshAsync(cancellationToken);
        // The user may be drawing again.
        if (answer is null && !await Interruption.WaitForTurnAsync(cancellationToken, isStillDue: () => !_paidDraws.IsAnyUnderWay))
            return;
        // An open question covers just the new ids, an answer already given covers Ids. The items
        // are picked from UserItems, so this has to come after the refresh, or prizes just won
        // could be missing. If FindNewlyWorn leaves none, no dialog opens and nothing is worn.
        var drawn = answer is null ? _wornPrizes.NewIds : _wornPrizes.Ids;
        var won = _closetService.FindNewlyWorn(_userAvatarService.UserItems.Where(item => drawn.Contains(item.PartsSetId)));
        if (answer is null && won.Count > 0)
        {
            // Recorded before the dialog opens. Clear is reached only after the dialog has
            // returned, so a wait that ends in an exception leaves the record for OfferAgainAsync.
            _wornPrizes.AskAbout(won);
            answer = await _dialogFactory.ConfirmAsync(
                Localizer.GetString(Label.GachaKeepOn),
                Label.GachaKeepOnYes,
                Label.CommonLater,
                cancellationToken,
                ButtonHighlight.Right
            );
        }
        // The list in won is local, so the record can go before the items are saved. Every answer
        // ends the question, "later" included.
        _wornPrizes.Clear();
        if (answer == true && won.Count > 0)
            await _liveClosetService.WearAcquiredAsync(won, cancellationToken);
    }

    private async Task<Unit> RefreshAsync(CancellationToken cancellationToken)
    {
        await _userAvatarService.RefreshAsync(cancellationToken);
        return Unit.Default;
    }

    /// <summary>Goes on with the question that the user has left open.</summary>
    private async Task OfferAgainAsync()
    {
        // Selecting waits until the closet has its parts sets. The prizes must be on the avatar
        // again before the offer, because OfferToKeepOnAsync asks only about those that
        // FindNewlyWorn reports.
        await App.Frame.Until(() => _closetService.PartsSets.CurrentValue is not null, Lifetime);
        _closetService.SelectPartsSetListWithColor(_wornPrizes.InQuestion);
        await OfferToKeepOnAsync(Lifetime);
    }

    private async Task ShowGachaAsync(Gacha? gacha)
    {
        if (gacha is null)
        {
            await _gachaService.ShowIdNotAvailableNowDialog(Lifetime);
            LeaveOffer();
            return;
        }
        // Must be read before CustomMode is overwritten. If gacha 12 is on show and a new list
        // brings gacha 12 again, CustomMode gets the new object, but the method then returns, so
        // neither the notice nor the open question is repeated.
        var isShownAlready = _closetService.CustomMode.Value.GachaOne?.Id == gacha.Id;
        _closetService.CustomMode.Value = new(ClosetMode.Gacha, gacha);
        if (isShownAlready)
            return;
        if (gacha.IsColorExchangeable)
            await _gachaService.ShowColorExchangeableGachaNoticeIfNeededAsync(Lifetime);
        // Comes after the awaited notice, so that the two don't compete for the user.
        if (_wornPrizes.InQuestion.Count > 0)
            await OfferAgainAsync();
    }

    private void StartShop()
    {
        _coinService.Init();
        _gachaService.GetGachaIdListForUndeterminedAsync(Lifetime);
        _avatarShopService
            .Init(_opening, Lifetime)
            .WhereNotNull()
            .Subscribe(shop => _closetService.CustomMode.Value = new(ClosetMode.AvatarShop, AvatarShopOne: shop))
            .AddTo(this);
        _avatarShopService.ItemsInCart.Subscribe(cart => _closetView.UpdateShopPurchaseButton(cart.Count)).AddTo(this);
        App.UnsavedWork.ReportStep(_avatarShopService.PutCartAside).AddTo(this);
        _closetView
            .OnClickShopPurchase.Do(_ => _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentAvatarShopPurchase()))
            .Subscribe(_ => _avatarShopService.Purchase())
            .AddTo(this);
        _broadcaster.NativeEventInputAvatarShop.Subscribe(OnCartEvent).AddTo(this);
    }

    private void OnCartEvent(NativeEventInput input)
    {
        if (input.Param.GetValueOrDefault("ids") is not JsonArray values)
            return;
        // Entries for which Plain gives no long are dropped. The list can thus be shorter than the
        // array or empty, and is passed on all the same.
        List<long> ids = [.. values.Select(JsonParameters.Plain).OfType<long>()];
        if (input.EventAction == NativeEventInput.Action.NotifyCartClosed)
        {
            // These ids concern the cart alone. The search for purchases gets none of them and
            // runs on its own, without waiting for the items to be taken off.
            _avatarShopService.TakeOffDroppedFromCartAsync(ids);
            _avatarShopService.FindPurchasedAsync(Lifetime).Forget();
        }
        else if (input.EventAction == NativeEventInput.Action.NotifyPurchaseResult)
            _avatarShopService.WearPurchasedAsync(ids, Lifetime).Forget();
    }

    private async Task ShowErrorAndLeaveAsync(PumloError error)
    {
        // The offer is left only if the handler reports CanRecover; any other result leaves the
        // closet as it is. The wait ends with this component.
        if (await _errorHandler.ThrowError(error).WaitAsync(Lifetime) == ErrorHandleResult.CanRecover)
            LeaveOffer();
    }

    private void LeaveOffer()
    {
        // Trying on is cancelled while the closet is still open, and only then does the navigator
        // go back.
        _closetService.CancelFromGachaAndShopTryingOn();
        _navigator.Back();
    }

    private async Task ShowGachaUndeterminedDialogAsync(CancellationToken cancellationToken)
    {
        // A gacha launch goes on regardless of the remote setting, which decides only for the
        // other launches.
        if (!IsGachaLaunch && !_appDataHolder.RemoteConfig.CurrentValue.CheckGachaUndeterminedItemInCloset)
            return;
        if (!await _gachaService.ShowGachaUndeterminedDialogAsync(cancellationToken))
            return;
        _partsMasterService.ResetDownloadSucceededTime();
        // OfferToKeepOnAsync refreshes the user's items itself. Other launches have no prizes to
        // ask about, so they fetch the avatars below, with retries and under a cover that is held
        // until the method ends.
        if (IsGachaLaunch)
        {
            await OfferToKeepOnAsync(cancellationToken);
            return;
        }
        using var waiting = _loadingCover.Hold();
        await NetworkUtil.RetryAsync(_userAvatarService.FetchUserAvatarsAsync, _errorHandler, cancellationToken);
    }
}
