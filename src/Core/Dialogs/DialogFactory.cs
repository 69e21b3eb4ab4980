namespace Tesmira.Core;

/// <summary>
/// Makes dialogs and lays them over the window. A feature's own dialogs come through extension methods that call
/// <see cref="Make{TFactory, TDialog}"/>.
/// </summary>
public sealed class DialogFactory(Container container, UIManager uiManager)
{
    public ConfirmDialog MakeConfirmDialog() => Make<ConfirmDialog.Factory, ConfirmDialog>();

    public SubTextDialog MakeSubTextDialog() => Make<SubTextDialog.Factory, SubTextDialog>();

    public ConfirmWithCheckboxDialog MakeConfirmWithCheckboxDialog() => Make<ConfirmWithCheckboxDialog.Factory, ConfirmWithCheckboxDialog>();

    public NoticeDialog MakeNoticeDialog() => Make<NoticeDialog.Factory, NoticeDialog>();

    public NoticeSubTextDialog MakeNoticeSubTextDialog() => Make<NoticeSubTextDialog.Factory, NoticeSubTextDialog>();

    public ImageNoticeDialog MakeImageNoticeDialog() => Make<ImageNoticeDialog.Factory, ImageNoticeDialog>();

    public ImageNoticeSubTextDialog MakeImageNoticeTextDialog() => Make<ImageNoticeSubTextDialog.Factory, ImageNoticeSubTextDialog>();

    public NoticeWithCheckboxDialog MakeNoticeWithCheckboxDialog() => Make<NoticeWithCheckboxDialog.Factory, NoticeWithCheckboxDialog>();

    /// <summary>A dialog on a touch block of its own. Both are seen when it is its turn.</summary>
    public TDialog Make<TFactory, TDialog>()
        where TFactory : Factory<TDialog>
        where TDialog : BaseDialog
    {
        var block = container.Resolve<ScreenTouchBlock.Factory>().Create();
        block.Owner.Active = false;
        block.Owner.SetParent(uiManager.MiddleCanvas, Keep.Local);
        var dialog = container.Resolve<TFactory>().Create();
        dialog.Owner.Active = false;
        dialog.Owner.SetParent(block.Owner, Keep.Local);
        dialog.LieOn(block);
        return dialog;
    }
}
