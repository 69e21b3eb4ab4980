/*
 * Two dialogs about rewards on a common base: one presents a single bonus, the other lists rewards
 * with the draws left to each. Their ShowDialogAsync fills in the content first and then hands
 * over to ShowAsync of the base, which sets the title, opens the dialog and waits until it is
 * closed.
 */
namespace Tesmira.Features;

/// <summary>A dialog about rewards, which only needs to be closed. Its wait also ends when other code closes or destroys it.</summary>
public abstract class GachaRewardDialog : BaseDialog
{
    [Authored]
    private readonly Button _closeButton;

    [Authored("Text")]
    private readonly TextGraphic _titleText;

    [Inject]
    protected GachaImageFetcher ImageFetcher { get; private set; }

    public void Close() => NativeDialogClose();

    /// <summary>The amount. The icon of an emote doesn't say what it is, nor where to find it.</summary>
    protected static string Describe(GachaBonusItem item) =>
        item.PartsSetForThumbnail?.CategoryEnum == PartsSetCategory.AvatarEmote
            ? $"x{item.Amount}\n{Localizer.GetString(Label.ClosetCategoryAvatarEmote)}"
            : $"x{item.Amount}";

    protected async Task ShowAsync(string titleLabel, CancellationToken cancellationToken)
    {
        // A cancellation that didn't come from the caller's token counts as closing, and the task
        // ends normally. If the token was cancelled, the exception goes on to the caller.
        try
        {
            await AskAsync<Unit>(ShowDialog, cancellationToken);
        }
        catch (OperationCanceledException) when (!cancellationToken.IsCancellationRequested) { }

        void ShowDialog(Action<Unit> answer)
        {
            if (!ShouldShow())
                return;
            _titleText.Text = Localizer.GetString(titleLabel);
            // The answer is what completes the wait in AskAsync.
            SetupButtonEvent(_closeButton, () => answer(Unit.Default));
            SetupBackKey(_closeButton);
            Show();
        }
    }
}

/// <summary>Announces a bonus that a draw has earned; a stamp drops on it.</summary>
public sealed class GachaBonusAcquiredDialog : GachaRewardDialog
{
    [Authored]
    private readonly TextureImage _itemThumbnail;

    [Authored]
    private readonly TextGraphic _itemAmountText;

    [Authored]
    private readonly Image _itemAcquiredStamp;

    public Task ShowDialogAsync(GachaBonusItem item, CancellationToken token)
    {
        ImageFetcher.UpdateBonusImage(_itemThumbnail, item);
        _itemAmountText.Text = Describe(item);
        // The stamp starts invisible and at double size. After one second it shrinks to its normal
        // size within half a second, a little beyond it at the end, while it fades in.
        _itemAcquiredStamp.Alpha = 0;
        _itemAcquiredStamp.Owner.LocalScale = new Vector3(2);
        _itemAcquiredStamp.Owner.ScaleTo(Vector3.One, 0.5f).Delay(1).With(Ease.OutBack);
        _itemAcquiredStamp.FadeTo(1, 0.5f).Delay(1);
        return ShowAsync(Label.GachaBonusAcquiredNow, token);
    }

    public sealed class Factory : Factory<GachaBonusAcquiredDialog>;
}

/// <summary>The bonuses or guarantees of a gacha: first those to come, then those that are reached.</summary>
public sealed class GachaRewardListDialog : GachaRewardDialog
{
    [Authored]
    private readonly SceneObject _rewardGridContent;

    [Authored]
    private readonly ObjectTemplate _rewardCell;

    /// <summary>
    /// Needs at least one reward, and rewards of one type: the first in the given list decides the
    /// title for all.
    /// </summary>
    public Task ShowDialogAsync(IReadOnlyList<GachaReward> rewards, int nowDrawCount, CancellationToken token)
    {
        // False sorts before true, so rewards still to come lead, each group by its draw count.
        // After 30 draws, rewards at 10, 30 and 50 appear as 50, 10, 30.
        foreach (var (index, reward) in rewards.OrderBy(reward => (nowDrawCount >= reward.DrawCount, reward.DrawCount)).Index())
            AddCell(index == 0 ? "RewardCell" : $"RewardCell{index + 1}", reward, reward.DrawCount - nowDrawCount);
        return ShowAsync(rewards[0].Type == GachaRewardType.Bonus ? Label.GachaBonusDrawAndAcquire : Label.GachaGuaranteeDrawAndAcquire, token);
    }

    /// <summary>
    /// Zero or less means reached: a reward at 30 after 30 draws has 0 left, so it is dimmed and
    /// stamped and shows no count. A reward without a bonus item must have a guarantee item.
    /// </summary>
    private void AddCell(string name, GachaReward reward, int drawsLeft)
    {
        var cell = _rewardCell.Create(_rewardGridContent);
        var thumbnail = Part("ItemThumbnail").Require<TextureImage>();
        var amount = Part("ItemAmountText").Require<TextGraphic>();
        ImageFetcher.UpdateRewardImage(thumbnail, reward);
        amount.Text = reward.BonusItem is { } bonus
            ? Describe(bonus)
            : GachaRarityGuaranteeResourceGet.GetListText(reward.GachaRarityGuaranteeItem!.Type);
        var alpha = drawsLeft > 0 ? 1 : 0.5f;
        amount.Alpha = alpha;
        thumbnail.Alpha = alpha;
        cell.Name = name;
        Part("ItemAcquiredStamp").Active = drawsLeft <= 0;
        Part("CountText").Active = drawsLeft > 0;
        Part("CountText").Require<TextGraphic>().Text = Localizer.GetFormattedString(Label.GachaBonusNextCount, drawsLeft);

        // Searches below this cell only, as all cells use the same part names. Inactive parts must
        // be included: CountText is looked up again right after it may have been hidden.
        SceneObject Part(string part) => cell.FindDeep(part, includeInactive: true)!;
    }

    public sealed class Factory : Factory<GachaRewardListDialog>;
}
