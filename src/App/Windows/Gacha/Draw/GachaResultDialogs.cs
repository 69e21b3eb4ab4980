namespace Tesmira.Features;

/// <summary>Opens the result dialog after a draw, one at a time. The owner's device sends every change to viewers, whose dialogs follow.</summary>
public sealed class GachaResultDialogs(
    AppDataHolder appDataHolder,
    DialogFactory dialogFactory,
    UIManager uiManager,
    LiveService liveService,
    LiveGachaService liveGachaService,
    PaidDraws paidDraws
)
{
    private GachaResultDialog? _open;

    /// <summary>If the open dialog already shows this draw, it is only updated to the result's page and exchanges.</summary>
    /// <param name="drawAgain">Gets whether the user has already agreed to the price.</param>
    public GachaResultDialog Show(GachaResult result, Action<bool> drawAgain, Action<IReadOnlyList<GachaItem>> wear)
    {
        if (_open != null && _open.Result.IsSameDraw(result))
        {
            _open.UpdateResult(result.DisplayIndex, result.IsExchangeMode, result.TemporarySelectedItemId, result.ItemExchanges);
            return _open;
        }
        if (_open != null)
            _open.Close();

        var parent = uiManager.GachaResultGiftCanvas;
        var dialog = dialogFactory.MakeGachaResultDialog(parent);
        _open = dialog;
        var mode = GachaViewModeUtil.GetMode(liveService.IsOnAir, appDataHolder.PumloId, liveService.MediaOwnerPumloId.Value);
        dialog.ShowDialog(
            mode,
            result,
            result.Price,
            parent,
            () => drawAgain(dialog.HasConfirmedPrice),
            Forget,
            wear,
            () => liveGachaService.SendGachaResultFromHost(dialog.Result)
        );
        dialog.OnShowDialog.Subscribe(OnShown).AddTo(dialog);
        dialog.Closed.Subscribe(_ => Forget()).AddTo(dialog);
        return dialog;

        void OnShown(bool isShown)
        {
            liveGachaService.SendGachaResultFromHost(isShown ? dialog.Result : null);
            if (isShown && dialog.Result.ShowsAll)
                paidDraws.MarkSeen(dialog.Result.RequestId);
        }

        void Forget()
        {
            if (!ReferenceEquals(_open, dialog))
                return;
            _open = null;
            liveGachaService.SendGachaResultFromHost(null);
        }
    }
}
