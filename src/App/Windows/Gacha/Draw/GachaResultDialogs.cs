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
        var isShown = false;
        App.UnsavedWork.ReportStep(PutAside).AddTo(dialog);
        dialog.OnShowDialog.Subscribe(OnShown).AddTo(dialog);
        dialog.Closed.Subscribe(_ => Forget()).AddTo(dialog);
        return dialog;

        // Whoever has seen all items goes on with their colours.
        InterruptedDraw? PutAside()
        {
            var current = dialog.Result;
            if (mode != GachaViewMode.Normal || (isShown && (current.ShowsAll || current.IsExchangeMode)))
                return null;
            var next = isShown ? current.DisplayIndex + 1 : current.DisplayIndex;
            // The last item is revealed again, since a reveal brings the avatar onto the stage on which all items are shown.
            return new InterruptedDraw(current with { DisplayIndex = Math.Min(next, current.Items.Count - 1) });
        }

        void OnShown(bool isNowShown)
        {
            isShown = isNowShown;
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
