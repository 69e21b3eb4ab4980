/*
 * Registers in the container what shows dialogs and covers: the shared objects as single
 * instances, and a factory for each template, through which DialogFactory resolves the touch block
 * and the dialogs.
 */
namespace Tesmira.Core;

/// <summary>The common dialogs and covers; they need the <see cref="UIManager"/> of the main scene.</summary>
public static class DialogInstaller
{
    public static void Install(Container container)
    {
        container.Bind<UICounter>().Single();
        container.Bind<LoadingCover>().Single();
        // Single, because it remembers the last canvas: with an instance of its own, a caller
        // would lose track of where the previous dialog lies.
        container.Bind<DialogCanvasHolder>().Single();
        container.Bind<DialogFactory>().Single();
        container.Bind<TouchCoverFactory>().Transient();
        Add<ScreenTouchBlock.Factory>("ScreenTouchBlock");
        Add<TouchCover.Factory>("TouchCover");
        Add<ConfirmDialog.Factory>("ConfirmDialog");
        Add<SubTextDialog.Factory>("SubTextDialog");
        Add<ConfirmWithCheckboxDialog.Factory>("ConfirmWithCheckboxDialog");
        Add<NoticeDialog.Factory>("NoticeDialog");
        Add<NoticeSubTextDialog.Factory>("NoticeSubTextDialog");
        Add<ImageNoticeDialog.Factory>("ImageNoticeDialog");
        Add<ImageNoticeSubTextDialog.Factory>("ImageNoticeSubTextDialog");
        Add<NoticeWithCheckboxDialog.Factory>("NoticeWithCheckboxDialog");

        // The name completes the path, so "TouchCover" gives "Tesmira/Prefabs/Common/TouchCover";
        // the compiler doesn't check that it fits the factory.
        void Add<TFactory>(string template)
            where TFactory : FactoryBase => container.BindFactory<TFactory>().FromTemplate("Tesmira/Prefabs/Common/" + template);
    }
}
