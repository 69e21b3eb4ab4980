/*
 * Registers the form feature with the container and describes its two windows to the window
 * factory. FormSubmissionService is a single instance, because the windows and sections hand each
 * other the current form, the backup and the picking section through it. Install resolves
 * AbstractPresenterFactory on the spot, so that has to be bound before.
 */
namespace Tesmira.Features;

/// <summary>Forms that the servers define and the user answers.</summary>
public static class FormsInstaller
{
    internal const string Templates = "Tesmira/Prefabs/FormSubmission/";

    public static void Install(Container container)
    {
        container.Bind<FormSubmissionService, IDisposable>().To<FormSubmissionService>().Single();
        container.Bind<FormSubmissionRepository>().Transient();
        container.Bind<FormImageUploadSectionService>().Transient();
        container.Bind<FormAvatarUploadSectionService>().Transient();
        // Transient, since each image section needs a status of its own; a shared one would mix up
        // the answers of two sections in the same form.
        container.Bind<FormImageUploadSectionStatus>().Transient();
        container.Bind<FormAvatarUploadSectionStatus>().Transient();
        container.Bind<ClosetIconCache>().Transient();
        container.Bind<FormSubmissionViewHelper>().Transient();
        container.Bind<IAvatarStateHolder>().To<FormSubmissionAvatarStateHolder>().Transient();
        container.BindFactory<FormSubmissionListItemPresenter.Factory>().FromTemplate(Templates + "FormSubmissionListItem");
        var windows = container.Resolve<AbstractPresenterFactory>();
        windows.Register(
            new(WindowType.FormSubmissionList, Templates + "FormSubmissionListWindow")
            {
                ScreenName = static () => "FormSubmissionList",
                HasDarkStatusBar = true,
                EntryPoints = [new("FormSubmission") { Tile = new("Icons/edit_2_fill", Label.HostEntryForms, Order: 71) }],
            }
        );
        windows.Register(
            new(WindowType.FormSubmission, Templates + "FormSubmissionWindow") { ScreenName = static () => "FormSubmission", HasDarkStatusBar = true }
        );
    }
}
