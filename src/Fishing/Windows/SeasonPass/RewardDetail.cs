/*
 * Fills a card with one reward and reports the tap that dismisses it. The view only shows data and
 * exposes taps; the presenter binds the reward and joins the taps to a shared close, which resumes
 * the screen beneath with no data.
 */
namespace Tesmira.Fishing;

/// <summary>One reward, shown large. A tap anywhere closes it.</summary>
public class RewardDetailView : PopupView
{
    [Inject]
    private readonly SeasonPassManager _seasonPassManager;

    [Authored]
    private readonly TextGraphic _textName;

    [Authored]
    private readonly Image _imageReward;

    [Authored]
    private readonly TextGraphic _textQuantity;

    [Authored]
    private readonly TextGraphic _textDescription;

    [Authored]
    private readonly GameButton _imageOutOfView;

    public Observable<Unit> OnPressOutOfView => _imageOutOfView.Clicked;

    public Task SetDisplayData(RewardDataEntity reward)
    {
        _textName.Text = GameLocalizer.GetString(reward.ItemNameLangKey ?? "");
        _textDescription.Text = GameLocalizer.GetString(reward.ItemFlavorTextLangKey ?? "");
        // A location is shown without a quantity.
        var isSpot = reward.ItemCategory == APIResponseItemCategory.Location.ServerName();
        _textQuantity.Text = isSpot ? "" : DigitUtil.GetNumericStringWithKMBTNotation(reward.Amount, "x0.###");
        // The texts are set at once, while the returned task covers the picture, so a caller can
        // await it before showing the card.
        return _imageReward.Replace(cancel => _seasonPassManager.GetRewardSpriteTask(reward, cancel));
    }

    protected override Task OnInitialize(bool isPlayer)
    {
        // Taps count only once the card is fully shown, so one made during the opening animation
        // does not close it.
        _imageOutOfView.Restrict(isPlayer, () => IsFullyShown, throttle: 1);
        return Task.CompletedTask;
    }
}

/// <summary>A reward's card over the season pass.</summary>
public sealed class RewardDetailPresenter : ModalManagePresenterBase
{
    public override string DisplayName => nameof(RewardDetailView);

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        var view = (RewardDetailView)ModalManageViewBase;
        // Not awaited, so the close handling below is set up without waiting for the picture.
        if (modalBindData.BindData is RewardDataEntity reward)
            view.SetDisplayData(reward).Forget();
        var closes = await CloseTogether("RewardDetailPresenter_VisibleView", view.OnPressOutOfView);
        closes.Subscribe(_ => SubjectOnResume.OnNext(null)).AddTo(this);
    }
}
