/*
 * Ties each gacha dialog to its factory, so that callers need not name the pair. The two result
 * dialogs that are made synchronously also take a canvas, while the async variants take a token
 * that can cancel the making.
 */
namespace Tesmira.Features;

public static class GachaDialogs
{
    public static GachaConfirmDialog MakeGachaConfirmDialog(this DialogFactory dialogs) =>
        dialogs.MakeDialog<GachaConfirmDialog.Factory, GachaConfirmDialog>();

    public static GachaResultDialog MakeGachaResultDialog(this DialogFactory dialogs, SceneObject? canvas) =>
        dialogs.MakeResultDialog<GachaResultDialog.Factory, GachaResultDialog>(canvas);

    public static FurnitureGachaResultDialog MakeFurnitureGachaResultDialog(this DialogFactory dialogs, SceneObject? canvas) =>
        dialogs.MakeResultDialog<FurnitureGachaResultDialog.Factory, FurnitureGachaResultDialog>(canvas);

    /// <summary>
    /// Gives the same dialog type as MakeGachaResultDialog, but through MakeDialogAsync, so the
    /// caller awaits it and passes no canvas.
    /// </summary>
    public static Task<GachaResultDialog> MakeGachaResultDialogForRecoveryAsync(this DialogFactory dialogs, CancellationToken cancellationToken) =>
        dialogs.MakeDialogAsync<GachaResultDialog.Factory, GachaResultDialog>(cancellationToken);

    public static Task<GachaRewardListDialog> MakeGachaRewardListDialogAsync(this DialogFactory dialogs, CancellationToken cancellationToken) =>
        dialogs.MakeDialogAsync<GachaRewardListDialog.Factory, GachaRewardListDialog>(cancellationToken);

    public static Task<GachaBonusAcquiredDialog> MakeGachaBonusAcquiredDialogAsync(this DialogFactory dialogs, CancellationToken cancellationToken) =>
        dialogs.MakeDialogAsync<GachaBonusAcquiredDialog.Factory, GachaBonusAcquiredDialog>(cancellationToken);
}
