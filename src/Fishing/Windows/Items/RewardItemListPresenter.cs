/*
 * Shows a list of received rewards, one row per entry, with an optional level change above it.
 * OnInitialize loads the pictures first, then wires the closing, adapts the layout for a viewer,
 * binds the rows and fits the panel to them. The order matters, since ShowToViewer resizes the
 * list that FitPanel measures. RewardItemListPanel only fills one row with the values it is
 * handed.
 */
namespace Tesmira.Fishing;

public sealed record RewardItemData(string? NameLangKey, string? ItemCategory, long ItemId, long Amount, bool Feature);

public sealed record RewardItemListViewBindData(RewardItemData[] RewardItemData, int LevelFrom = -1, int LevelTo = -1)
{
    /// <summary>
    /// The defaults of -1 fail the first test, so a list opened without levels has no level text.
    /// From 3 to 4 gives "Lv3 &gt; 4"; from 4 to 4 gives nothing.
    /// </summary>
    public bool IsDisplayLevelChange => LevelFrom >= 0 && LevelFrom < LevelTo;
    public string StringLevelChange => IsDisplayLevelChange ? $"Lv{LevelFrom:N0} > {LevelTo:N0}" : "";
}

/// <summary>Lists what the player has just received. A viewer's list scrolls and closes with the owner's.</summary>
public sealed class RewardItemListPresenter : ModalManagePresenterBase
{
    [Inject]
    private readonly SeasonPassManager _seasonPassManager;

    [Inject]
    private readonly MedalManager _medalManager;

    [Authored]
    private readonly RowList _rewardList;

    [Authored]
    private readonly GameLocalizeText _title;

    [Authored]
    private readonly TextGraphic _textLevelChange;

    [Authored]
    private readonly GameButton _buttonCloseHitBox;

    [Authored]
    private readonly GameButton _rewardListClose;

    public override string DisplayName => "[獲得アイテム一覧画面]";

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        if (modalBindData.BindData is not RewardItemListViewBindData { RewardItemData: var rewards } data)
        {
            OnErrorInitialize();
            return;
        }
        // WhenAll keeps the order of the rewards, so pictures[index] and rewards[index] belong to
        // the same row below. The timeout is per picture: a late one becomes null and does not
        // cost the others theirs.
        var pictures = await Task.WhenAll(
            rewards.Select(reward => _seasonPassManager.GetRewardSpriteTask(reward.ItemCategory, reward.ItemId, Lifetime).NullOnTimeout(Lifetime))
        );
        _buttonCloseHitBox.Restrict(IsPlayer);
        _rewardListClose.Restrict(IsPlayer);
        var closes = await CloseTogether("RewardItemListPresenter_VisibleView", _buttonCloseHitBox.Clicked.Merge(_rewardListClose.Clicked));
        _textLevelChange.Text = data.StringLevelChange;
        // Has to come before FitPanel, because it makes the list taller by the height of the
        // hidden button.
        if (!IsPlayer)
            ShowToViewer();
        _rewardList.Bind<RewardItemListPanel>(
            (row, index) => row.SetDisplayValue(pictures[index], rewards[index].NameLangKey, rewards[index].Amount)
        );
        FitPanel(rewards.Length);
        _rewardList.Show(rewards.Length, fromTop: true);
        _rewardList.ShareScrollBar("RewardItemListView_ScrollBarY", IsPlayer);
        // Received medals change the player's balance, so it is refreshed; the list does not wait
        // for that.
        if (rewards.Any(static reward => reward.ItemCategory == APIResponseItemCategory.Medal.ServerName()))
            _medalManager.UpdateMedals().Forget();
        // Both buttons feed this one stream, and Take(1) lets the sound and the resume happen once
        // even if both are hit.
        closes.Take(1).Subscribe(_ => OnPressClose()).AddTo(this);
    }

    /// <summary>A viewer reads whose rewards these are, and closes nothing.</summary>
    private void ShowToViewer()
    {
        ShowWithoutBlocking(_buttonCloseHitBox.Owner);
        _title.UpdateLabel("common_label_rewards_of_player");
        _title.SetFormattedText(PlayerManager.HostNickName);
        var button = _rewardListClose.Owner;
        button.Active = false;
        // Lowers the bottom edge of the list, so that it also fills the room of the button just
        // hidden.
        _rewardList.Owner.Rect.OffsetMin -= new Vector2(0, button.Rect.SizeDelta.Y);
    }

    /// <summary>Makes the panel no taller than its list.</summary>
    private void FitPanel(int rows)
    {
        // Without this, the panel has no size yet in the frame in which it is created.
        App.Ui.LayoutNow();
        // The first row's height stands for all rows. A list 600 high with 4 rows of 100 has 200
        // to spare, and the panel shrinks by that much. With 8 rows the result is -200, so the
        // panel keeps its size and the list has to scroll.
        var spare = _rewardList.Owner.Rect.Area.Height - rows * _rewardList.SizeOf(0);
        var panel = _rewardList.Owner.Parent!.Rect;
        if (spare > 0)
            panel.SizeDelta -= new Vector2(0, spare);
    }

    private void OnPressClose()
    {
        SoundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        SubjectOnResume.OnNext(null);
    }
}

public sealed class RewardItemListPanel : Component
{
    [Authored]
    private readonly Image _imageThumbnail;

    [Authored]
    private readonly TextGraphic _textName;

    [Authored]
    private readonly TextGraphic _textQuantity;

    /// <summary>
    /// Called from the row binding with values taken by index. The thumbnail is null when its
    /// picture came too late, and the row still shows its name and quantity.
    /// </summary>
    public void SetDisplayValue(Sprite? thumbnail, string? nameLangKey, long quantity)
    {
        _imageThumbnail.ShowOrHide(thumbnail);
        _textName.Text = GameLocalizer.GetString(nameLangKey ?? "");
        _textQuantity.Text = $"x{quantity:N0}";
    }
}
