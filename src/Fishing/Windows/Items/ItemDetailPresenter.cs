/*
 * Binds one item to a modal screen and runs the use flow behind its two buttons. OnInitialize
 * stores the item through SetItemData and then subscribes the buttons. A press goes to OnPressUse,
 * which either refuses or asks, and the dialog's callback runs UseAction. A successful use ends in
 * SetItemData again, so _item, the texts and the button states are replaced together.
 */
namespace Tesmira.Fishing;

/// <summary>What the item screen is opened with.</summary>
public sealed record VodoItemData(ItemData Item);

/// <summary>Shows one item, and uses one or ten of it once the user has confirmed.</summary>
public sealed class ItemDetailPresenter : ModalManagePresenterBase
{
    [Inject]
    private readonly VodoItemManager _itemManager;

    [Authored]
    private readonly TextGraphic _textName;

    [Authored]
    private readonly Image _imageItem;

    [Authored]
    private readonly TextGraphic _textDescription;

    [Authored]
    private readonly TextGraphic _textStock;

    [Authored]
    private readonly GameButton _buttonUseItem;

    [Authored]
    private readonly GameButton _buttonUseItem10;

    private ItemData _item = null!;

    public override string DisplayName => GameLocalizer.GetString("common_label_item");

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        if (modalBindData.BindData is not VodoItemData data)
        {
            OnErrorInitialize();
            return;
        }
        SetItemData(data.Item);
        // The buttons are subscribed after this wait, so a press has no effect until the picture
        // request has finished.
        await _imageItem.Replace(cancel => _itemManager.GetItemSpriteTask(_item.ItemId, cancel));
        _buttonUseItem.Taps(IsPlayer, throttle: 1).Subscribe(_ => OnPressUse(1).Forget()).AddTo(this);
        _buttonUseItem10.Taps(IsPlayer, throttle: 1).Subscribe(_ => OnPressUse(10).Forget()).AddTo(this);
    }

    private void SetItemData(ItemData item)
    {
        _item = item;
        _textName.Localize(item.ItemNameLangKey);
        _textDescription.Localize(item.ItemDescriptionLangKey);
        _textStock.LocalizeFormatted("common_ui_item_number_possessions", $"{item.Amount:N0}");
        // Stock alone decides here; the usage limit is checked on the press. With 9 in stock, the
        // single use is enabled and the tenfold one is not.
        _buttonUseItem.SetEnabled(item.Amount >= 1);
        _buttonUseItem10.SetEnabled(item.Amount >= 10);
    }

    private Task OnPressUse(int amount)
    {
        // The limit covers earlier uses plus this one. With a maximum of 20 and 15 used, ten more
        // make 25 and are refused, while one more makes 16 and goes on. Reaching the maximum
        // exactly is allowed.
        if (_item.UsingMaxNum < amount + _item.UsingAmount)
            return CommonDialog.ShowNotice(GameLocalizer.GetString("common_ui_item_use_limit"), Lifetime, DialogShowPriority.Middle);
        var question = new DialogData(
            GameLocalizer.GetString("common_label_system_message"),
            GameLocalizer.GetString(amount == 1 ? "common_ui_item_use_confirm" : "common_ui_item_use_confirm_x10"),
            isOutSideCloseEnabled: true,
            DialogShowPriority.Middle,
            DialogSize.Small,
            DialogButtonPattern.TwoButton,
            [() => UseAction(amount).Forget()]
        );
        return CommonDialog.ShowDialog(question, Lifetime);
    }

    private async Task UseAction(int amount)
    {
        // A null or unsuccessful response leaves the screen as it was. Alive is tested after the
        // wait because the screen may have gone in the meantime.
        if (await _itemManager.UseItemAsync(_item.ItemId, amount) is not { Success: true } response || !Alive)
            return;
        SoundManager.PlaySE(VodoSoundNames.SeButtonConfirm02);
        // The returned item replaces the old one, so the next limit check and the button states
        // work with the counts after this use.
        SetItemData(new(response.UserItem));
    }
}
