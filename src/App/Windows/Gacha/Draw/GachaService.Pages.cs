using System.Text.Json;

namespace Tesmira.Features;

// Around the draw: what is new, the recovery of a draw, bonuses, the host's pages and the icons of prizes.
public sealed partial class GachaService
{
    /// <summary>The height of the notice's image divided by its width: 332 by 548 pixels.</summary>
    private const float ColorNoticeAspect = 0.6058394f;

    private readonly Dictionary<(int ItemId, string Original), Texture> _icons = [];
    private readonly AsyncLock _recovering = new();

    /// <summary>Null for an item that no gacha has.</summary>
    private readonly Dictionary<int, string?> _itemNames = [];
    private Task<bool> _loadingItemNames = Task.FromResult(false);
    private GachaRewardListDialog? _rewardListDialog;
    private GachaBonusAcquiredDialog? _bonusAcquiredDialog;

    public enum GachaNewState
    {
        None,
        Standard,
        WelcomeSale,
    }

    public void GetGachaIdListForUndeterminedAsync(CancellationToken cancellationToken) => GetGachaNewStateAsync(cancellationToken).Forget();

    /// <summary>Whether the server lists a gacha that the user has not seen.</summary>
    public async Task<GachaNewState> GetGachaNewStateAsync(CancellationToken cancellationToken)
    {
        var response = await repository.GetGachaIdListAsync(cancellationToken);
        if (!response.Ok)
        {
            errorHandler.LogError(response.Error);
            return GachaNewState.None;
        }
        UpdateHasUndetermined(response.Result.HasUndetermined);
        var seen = LoadLocalDisplayedGachaIds();
        return response.Result.WelcomeSaleGachaIdList.Any(id => !seen.Contains((int)id)) ? GachaNewState.WelcomeSale
            : response.Result.GachaIdList.Any(id => !seen.Contains((int)id)) ? GachaNewState.Standard
            : GachaNewState.None;
    }

    public void SaveLocalAndSendEventDisplayedGachaIds(int[] ids)
    {
        preference.SetString(PreferenceKey.GachaDisplayedGachaIds, ServerJson.Write(new StoredList<int>([.. ids])));
        host.SendEvent(NativeEventOutput.MakeGachaSetDisplayedGachaIds(ids));
    }

    public async Task<APIResponse<GachaResult>> GetGachaUndeterminedGachaResultAsync(CancellationToken cancellationToken) =>
        (await repository.GetGachaUndeterminedItemListAsync(cancellationToken)).Select(static reply =>
            GachaResult.Setup(
                reply.Original,
                [.. reply.GachaItems.Select(GachaItem.From)],
                isColorExchangeable: true,
                reply.GachaResult,
                reply.GachaExchangeGroups,
                [],
                [],
                null
            )
        );

    /// <summary>Lets the user choose the colours of a draw that was interrupted. Returns whether they are settled.</summary>
    public Task<bool> ShowGachaUndeterminedDialogAsync(CancellationToken cancellationToken) =>
        _recovering.TryGetAsync(RecoverUndeterminedAsync, cancellationToken);

    public Task ShowIdNotAvailableNowDialog(CancellationToken cancellationToken) =>
        dialogFactory.NotifyAsync(Localizer.GetString(Label.GachaIdNotAvailableNow), cancellationToken);

    public async Task ShowBonusListDialog(CancellationToken cancellationToken)
    {
        if (_selected is not { } gacha)
            return;
        host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaBonusList(gacha.Id));
        HideBonusListDialog();
        var rewards = GachaReward.Of(_bonuses, gacha.BonusSetId) is { Count: > 0 } bonuses
            ? bonuses
            : GachaReward.Of(_guarantees, gacha.RarityGuaranteeSetId);
        if (rewards.Count == 0)
            return;
        _rewardListDialog = await dialogFactory.MakeGachaRewardListDialogAsync(cancellationToken);
        await _rewardListDialog.ShowDialogAsync(rewards, gacha.UserDrawCountByGroup, cancellationToken);
    }

    public void HideBonusListDialog()
    {
        if (_rewardListDialog != null)
            _rewardListDialog.Close();
    }

    /// <summary>Shows a dialog for each bonus, one after the other.</summary>
    public async Task ShowBonusAcquiredDialog(IEnumerable<GachaBonusItem> items, CancellationToken cancellationToken)
    {
        HideBonusAcquiredDialog();
        foreach (var item in items)
        {
            _bonusAcquiredDialog = await dialogFactory.MakeGachaBonusAcquiredDialogAsync(cancellationToken);
            await _bonusAcquiredDialog.ShowDialogAsync(item, cancellationToken);
        }
    }

    public void HideBonusAcquiredDialog()
    {
        if (_bonusAcquiredDialog != null)
            _bonusAcquiredDialog.Close();
    }

    public async Task ShowColorExchangeableGachaNoticeIfNeededAsync(CancellationToken cancellationToken)
    {
        cancellationToken.ThrowIfCancellationRequested();

        // Users who have yet to choose the colours of an earlier draw read the same in that dialog. Those whose draw goes on have read it before.
        if (!appDataHolder.RemoteConfig.CurrentValue.ShowColorExchangeableGachaNotice || HasUndetermined.Value || paidDraws.IsAnyUnderWay)
            return;
        var notice = await dialogFactory.MakeImageNoticeTextDialogAsync(cancellationToken);
        notice.ChangeImage(MyResources.LoadResourcesTexture2D("Gacha/ColorExchangeableGacha")!, ColorNoticeAspect);
        notice.ChangeSubText(Localizer.GetString(Label.GachaClosetColorChangeDialogBody));
        await notice.ShowDialogAsync(Localizer.GetString(Label.GachaClosetColorChangeDialogTitle), "", forbidClose: false, cancellationToken);
    }

    /// <summary>Also while the coins aren't known yet, since the servers check them again.</summary>
    public bool HasCoinsFor(GachaConsumeType price) =>
        price.Type != GachaConsumeType.TypeCoin || coinService.UserCoin.CurrentValue is var coins && (coins < 0 || coins >= price.GetConsumeAmount());

    public void ShowPurchaseView(bool coinNotEnough)
    {
        host.SendEvent(NativeEventUserEventLog.MakeSelectContentShowCoinListButton());
        host.SendEvent(NativeEventOutput.MakePurchaseViewOpenEvent(coinNotEnough));
    }

    public void ShowPurchaseHistoryView() => host.SendEvent(NativeEventOutput.MakePurchaseHistoryViewOpenEvent());

    public void ShowTokushouWebView() => host.SendEvent(NativeEventOutput.MakeWebViewOpenEvent(WebPageUrl.TokuShou));

    public void ShowOddsWebView(int gachaId) =>
        host.SendEvent(NativeEventOutput.MakeWebViewOpenEvent($"{configuration.GachaOddsUrlPrefix}{gachaId}"));

    /// <summary>Shows the item's icon. This cancels a fetch that is still running for the same image.</summary>
    public void FetchGachaItemIcon(TextureImage image, GachaItem item)
    {
        var key = (item.ItemId, item.Original);
        var cancellationToken = image.AcquireExclusiveToken();
        if (_icons.TryGetValue(key, out var cached) && cached != null)
            image.Texture = cached;
        else
            FetchAsync(GetPreferredPartsSet(item)).Forget();

        async Task FetchAsync(GachaPartsSet? preferred)
        {
            if (await imageFetcher.FetchThumbnailToImageAsync(image, preferred?.PartsSet, preferred?.ColorId, cancellationToken) is { } icon)
                _icons[key] = icon;
        }
    }

    /// <summary>Null if no gacha has the item any more, or the servers don't answer.</summary>
    public async Task<string?> FindItemNameAsync(int itemId, CancellationToken cancellationToken)
    {
        if (!_itemNames.ContainsKey(itemId))
        {
            if (_loadingItemNames.IsCompleted)
                _loadingItemNames = LoadItemNamesAsync();
            // A list that lacks the item isn't loaded for it again.
            if (await _loadingItemNames.WaitAsync(cancellationToken))
                _itemNames.TryAdd(itemId, null);
        }
        return _itemNames.GetValueOrDefault(itemId);
    }

    public void ClearGachaItemIconCache() => _icons.Clear();

    /// <summary>A draw that is under way is ignored here: its own result dialog asks for the colours.</summary>
    private void UpdateHasUndetermined(bool hasUndetermined) => HasUndetermined.Value = hasUndetermined && !paidDraws.IsAnyUnderWay;

    /// <summary>For all who wait for a name, so it isn't cancelled with one of them. Returns whether the servers answered.</summary>
    private async Task<bool> LoadItemNamesAsync()
    {
        if (await repository.GetGachaListAsync(CancellationToken.None) is not { Ok: true, Result: var list })
            return false;
        foreach (var item in list.GachaList.SelectMany(static gacha => gacha.Items))
            _itemNames[item.ItemId] = item.Name;
        return true;
    }

    private async Task<bool> RecoverUndeterminedAsync(CancellationToken cancellationToken)
    {
        var notice = await dialogFactory.MakeNoticeSubTextDialogAsync(cancellationToken);
        notice.ChangeSubText(Localizer.GetString(Label.CommonColorChangeAlertBody));
        await notice.ShowDialogAsync(Localizer.GetString(Label.CommonColorChangeAlertTitle), "", forbidClose: false, cancellationToken);
        var response = await GetGachaUndeterminedGachaResultAsync(cancellationToken);
        if (!errorHandler.Accepts(response))
            return false;

        // Another program of the user may have settled it meanwhile.
        if (response.Result.Items.Count > 0)
            await ChooseColorsAsync(response.Result, cancellationToken);
        HasUndetermined.Value = false;
        return true;
    }

    private async Task ChooseColorsAsync(GachaResult result, CancellationToken cancellationToken)
    {
        await partsMasterService.WaitLoadMasterAsync(cancellationToken);
        var decided = new TaskCompletionSource();
        var dialog = await dialogFactory.MakeGachaResultDialogForRecoveryAsync(cancellationToken);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken, dialog.Lifetime);
        using var closing = cancellationToken.Register(dialog.Close);
        var choice = Choice;
        dialog.ShowDialog(GachaViewMode.ExchangeRecovery, result, null, null, () => decided.TrySetResult());
        if (choice is { ShowsAll: true } or { IsExchangeMode: true } && choice.IsSameDraw(result))
            dialog.UpdateResult(choice.DisplayIndex, choice.IsExchangeMode, choice.TemporarySelectedItemId, choice.ItemExchanges);
        await dialog.ShowAsync(end.Token);
        await decided.Task.WaitAsync(end.Token);
    }

    private List<int> LoadLocalDisplayedGachaIds()
    {
        try
        {
            return ServerJson.Read<StoredList<int>>(preference.GetString(PreferenceKey.GachaDisplayedGachaIds, "{}"))?.Target ?? [];
        }
        catch (JsonException)
        {
            return [];
        }
    }
}
