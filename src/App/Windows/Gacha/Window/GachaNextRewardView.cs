/*
 * Turns the service's next reward into one tappable row with texts, a picture and a progress bar.
 * OnStart subscribes UpdateView to NextReward, so a new value redraws the whole row, and a tap
 * opens the list through the service. There are three cases: nothing to show, a next item still to
 * reach, and all items acquired.
 */
namespace Tesmira.Features;

/// <summary>The next bonus or guarantee of the chosen gacha, and how near it is. A tap lists them all.</summary>
public sealed class GachaNextRewardView : Component
{
    [Authored]
    private readonly Button _rewardNextHorizontal;

    [Authored]
    private readonly TextureImage _rewardNextItemImage;

    [Authored]
    private readonly TextGraphic _rewardNextText;

    [Authored]
    private readonly TextGraphic _rewardListLinkText;

    [Authored]
    private readonly SceneObject _fill;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly GachaImageFetcher _imageFetcher;

    public void UpdateView(GachaNextReward? nextReward)
    {
        // Null fails this pattern too, so the row is hidden both without a reward and for the
        // unknown type.
        _rewardNextHorizontal.Owner.Active = nextReward is { RewardType: not GachaRewardType.Unknown };
        if (nextReward is null)
            return;
        var isBonus = nextReward.RewardType == GachaRewardType.Bonus;
        var next = nextReward.NextItem;
        _rewardListLinkText.Text = Localizer.GetString(isBonus ? Label.GachaBonusList : Label.GachaGuaranteeList);
        _rewardNextItemImage.Owner.Active = next is not null;
        // The bar is as wide as the share of draws done: 30 of 100 gives 0.3. The cast keeps the
        // fraction, and with no next item the bar is full.
        _fill.Rect.AnchorMax = new Vector2(next is null ? 1 : (float)nextReward.NowDrawCount / next.DrawCount, 1);
        _rewardNextText.Color = next is null ? ColorUtil.GriskGray : ColorUtil.QuildaBlack;
        _rewardNextText.Text = next is null
            ? Localizer.GetString(isBonus ? Label.GachaBonusAllAcquired : Label.GachaGuaranteeAllAcquired)
            : Localizer.GetFormattedString(isBonus ? Label.GachaBonusNextCountToAcquire : Label.GachaGuaranteeNextCount, nextReward.LeftDrawCount);
        if (next is not null)
            _imageFetcher.UpdateRewardImage(_rewardNextItemImage, next);
    }

    protected override void OnStart()
    {
        _gachaService.NextReward.Subscribe(UpdateView).AddTo(this);
        _rewardNextHorizontal.Clicked.Subscribe(_ => _gachaService.ShowBonusListDialog(Lifetime).Forget()).AddTo(this);
    }
}
