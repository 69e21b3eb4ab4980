namespace Tesmira.Fishing;

/// <summary>Shows rewards as they are earned.</summary>
public static class SeasonPassRewardViews
{
    extension(SynchronizedViewManager views)
    {
        /// <summary>Presents the featured rewards card by card, then lists all. Completes when both screens have closed.</summary>
        public async Task OpenGetSeasonPassRewardView(
            IReadOnlyList<RewardDataEntity>? featureRewardList,
            IReadOnlyList<RewardDataEntity>? receivedRewardList,
            CancellationToken cancel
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
            await views.Present("RewardItemListView", new RewardItemListViewBindData([.. rows]), cancel);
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
            await Interruption.WaitForTurnAsync(cancel);
            var view = await views.OpenView(viewName, bindData).WaitAsync(cancel);
            await App.Frame.Until(() => view == null, cancel);
        }
    }
}
