namespace Tesmira.Fishing;

public sealed record RewardAcquisitionPerformanceViewBindData(IReadOnlyList<RewardDataEntity> FeatureRewardList, int RankFrom = -1, int RankTo = -1);

/// <summary>
/// Presents newly earned rewards, each once, a card at a time. It adds no medals: the server has counted them. Viewers go on when the
/// owner does.
/// </summary>
public sealed class RewardAcquisitionPerformancePresenter : ModalManagePresenterBase
{
    [Authored]
    private readonly SceneObject _veil;

    public override string DisplayName => nameof(RewardDetailView);

    protected override Task OnInitialize(ModalBindData modalBindData)
    {
        if (!IsPlayer)
            ShowWithoutBlocking(_veil);
        if (modalBindData.BindData is RewardAcquisitionPerformanceViewBindData data)
            ShowRewards(data.FeatureRewardList).Forget();
        else
            OnErrorInitialize();
        return Task.CompletedTask;
    }

    private async Task ShowRewards(IReadOnlyList<RewardDataEntity> rewards)
    {
        var view = (RewardDetailView)ModalManageViewBase;
        var current = Synchronized.Retained<int>("RewardAcquisitionPerformancePresenter_CurrentIndex");
        var playerIndex = current.GetReactivePropertyOfPlayer();
        current.SetValue(0);
        // A viewer may be a moment ahead of the player, and would see where the last performance ended.
        await App.Frame.Until(() => IsPlayer || playerIndex.CurrentValue == 0, seconds: 3, Lifetime);
        var index = 0;
        while (index >= 0 && index < rewards.Count)
        {
            SoundManager.PlaySE(VodoSoundNames.SePopupWindow05);
            await view.SetDisplayData(rewards[index]);
            await view.PopIn();
            if (IsPlayer)
                await view.OnPressOutOfView.FirstAsync(Lifetime);
            index = IsPlayer ? index + 1 : await playerIndex.FirstAsync(next => next != index, Lifetime);
            current.SetValue(index);
            await view.PopOut();
        }
        SubjectOnPop.OnNext(null);
    }
}

/// <summary>The presenter shows and hides the cards, so opening the screen shows none.</summary>
public sealed class RewardAcquisitionPerformanceView : RewardDetailView
{
    protected override Task OnShow() => Task.CompletedTask;

    protected override Task OnHide() => IsFullyShown ? PopOut() : Task.CompletedTask;
}
