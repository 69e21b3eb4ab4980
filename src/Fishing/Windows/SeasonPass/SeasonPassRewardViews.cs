namespace Tesmira.Fishing;

/// <summary>Shows rewards as they are earned.</summary>
public static class SeasonPassRewardViews
{
    extension(SynchronizedViewManager views)
    {
        /// <summary>Presents the featured rewards card by card, then lists all. Completes when both screens have closed.</summary>
        /// <param name="levels">The rise in level that has brought them, if it has not been shown before.</param>
        public async Task OpenGetSeasonPassRewardView(
            IReadOnlyList<RewardDataEntity>? featureRewardList,
            IReadOnlyList<RewardDataEntity>? receivedRewardList,
            CancellationToken cancel,
            (int From, int To)? levels = null
        )
        {
            if (featureRewardList is { Count: > 0 })
                await views.Present("RewardAcquisitionPerformanceView", new RewardAcquisitionPerformanceViewBindData(featureRewardList), cancel);
            if (receivedRewardList is not { Count: > 0 })
                return;
            // Several levels may bring the same thing.
            var rows = receivedRewardList
                .GroupBy(static reward => (reward.ItemNameLangKey, reward.ItemCategory, reward.ItemId))
                .Select(static same => new RewardItemData(
                    same.Key.ItemNameLangKey,
                    same.Key.ItemCategory,
                    same.Key.ItemId,
                    same.Sum(static reward => reward.Amount),
                    same.Any(static reward => reward.IsFeature)
                ));
            var (from, to) = levels ?? (-1, -1);
            await views.Present("RewardItemListView", new RewardItemListViewBindData([.. rows], from, to), cancel);
        }

        /// <summary>Like the overload above, for rewards in the form in which the server sends them.</summary>
        public Task OpenGetSeasonPassRewardView(List<RewardData>? featureRewardList, List<RewardData>? receivedRewardList, CancellationToken cancel)
        {
            return views.OpenGetSeasonPassRewardView(Entities(featureRewardList), Entities(receivedRewardList), cancel);

            static List<RewardDataEntity>? Entities(List<RewardData>? rewards) =>
                rewards?.ConvertAll(static reward => new RewardDataEntity(reward, isFeature: true, isReceived: true));
        }

        private async Task Present(string viewName, object bindData, CancellationToken cancel)
        {
            await Interruption.WaitForTurnAsync(cancel, evenIfBusy: true);
            var view = await views.OpenView(viewName, bindData).WaitAsync(cancel);
            await App.Frame.Until(() => view == null, cancel);
        }
    }
}
