/*
 * Shows the amount and picture it receives as VodoPurchaseCompletedBindData. Its two buttons both
 * close the view through SubjectOnResume and differ only in their sound.
 */
namespace Tesmira.Fishing;

/// <summary>
/// MedalPurchasePresenter fills both values from the same product, with its CurrentAmount as the
/// number.
/// </summary>
public readonly record struct VodoPurchaseCompletedBindData(long NumberOfPurchaseMedals, EntityProductItem Product);

/// <summary>Tells how many medals were bought.</summary>
public sealed class MedalPurchaseCompletedPresenter : ModalManagePresenterBase
{
    [Authored]
    private readonly ProductPicture _picture;

    [Authored]
    private readonly TextGraphic _labelMessage;

    [Authored]
    private readonly GameButton _completedOk;

    [Authored]
    private readonly GameButton _completedBack;

    protected override Task OnInitialize(ModalBindData modalBindData)
    {
        // Null or data of another type fails this pattern and goes to OnErrorInitialize. The
        // buttons are subscribed in either case.
        if (modalBindData.BindData is VodoPurchaseCompletedBindData data)
        {
            _labelMessage.LocalizeFormatted("common_message_purchased_fishing_medal_is_in_the_medal_bank", $"{data.NumberOfPurchaseMedals:N0}");
            _picture.Show(data.Product).Forget();
        }
        else
            OnErrorInitialize();
        _completedOk.Taps(IsPlayer).Subscribe(_ => CloseView(VodoSoundNames.SeButtonSelect01)).AddTo(this);
        _completedBack.Taps(IsPlayer).Subscribe(_ => CloseView(VodoSoundNames.SeButtonClose01)).AddTo(this);
        return Task.CompletedTask;
    }

    private void CloseView(string sound)
    {
        SoundManager.PlaySE(sound);
        SubjectOnResume.OnNext(Unit.Default);
    }
}
