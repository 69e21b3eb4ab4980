/*
 * Opens the common dialogs from a scene of buttons, with the bindings they need made here. The
 * names of the scene objects are the data: a button below _languages is named after the language
 * code it sets, one below _kinds after the dialog it opens. A click on a kind goes through
 * TellAsync to AskAsync, which makes the dialog, waits for the answer and returns it as text for
 * _answer.
 */
namespace Tesmira.Desktop.TestScenes;

/// <summary>Opens every kind of common dialog in any language and tells what was answered.</summary>
internal sealed class DialogGallery : Installer, IScreenService
{
    [Authored]
    private readonly SceneObject _languages;

    [Authored]
    private readonly SceneObject _kinds;

    [Authored]
    private readonly TextGraphic _answer;

    /// <summary>
    /// Resolved at each use, which works only after InstallBindings has run.
    /// </summary>
    private DialogFactory Factory => Container.Resolve<DialogFactory>();

    /// <summary>
    /// Looked up anew for each dialog, so a change of language shows in the next one that opens.
    /// </summary>
    private static string Question => Localizer.GetString(Label.ClosetConfirmLookChangeBeforeSave);

    private static string Reason => Localizer.GetString(Label.ClosetConfirmLookChangeBeforeSaveSubtext);

    string IScreenService.CurrentScreenName => "";

    /// <summary>
    /// Both methods ignore what they are told: this service is bound only so that the container has
    /// one.
    /// </summary>
    void IScreenService.SetCurrentParticularScreen<T>(ParticularScreenType screenType, Observable<T> onFinish) { }

    void IScreenService.SetDialog(DialogType dialogType, Observable<Unit> onFinish) { }

    public override void InstallBindings()
    {
        Container.Bind<UIManager>().FromObject(Owner).Single();
        Container.Bind<IScreenService>().ToInstance(this);
        DialogInstaller.Install(Container);
    }

    protected override void OnStart()
    {
        // Gives the texts a language before the first click on a language button.
        Localizer.Setup(null, "en", null);
        foreach (var button in _languages.GetAllBelow<Button>())
            button.Clicked.Subscribe(_ => Localizer.Setup(null, button.Owner.Name, null)).AddTo(this);
        foreach (var button in _kinds.GetAllBelow<Button>())
            button.Clicked.Subscribe(_ => TellAsync(button.Owner.Name).Forget()).AddTo(this);
    }

    /// <summary>
    /// The text is set only once the dialog is answered; until then the previous answer stays.
    /// </summary>
    private async Task TellAsync(string kind) => _answer.Text = $"{kind}: {await AskAsync(kind)}";

    private async Task<string> AskAsync(string kind)
    {
        switch (kind)
        {
            case "Confirm":
                return $"{await Named(Factory.MakeConfirmDialog()).ShowDialogAsync(Question, false, Lifetime)}";
            case "SubText":
                return $"{await Named(Factory.MakeSubTextDialog()).ShowDialogAsync(Question, Reason, false, Lifetime)}";
            case "ConfirmCheckbox":
                // Kept in a variable, because the tick is read from the dialog after it has been
                // answered.
                var confirm = Named(await Factory.MakeConfirmWithCheckboxDialogAsync(Lifetime));
                var isOk = await confirm.ShowDialogAsync(Question, Reason, Localizer.GetString(Label.CommonSkip), false, Lifetime);
                return $"{isOk}, ticked {confirm.CheckboxValue}";
            case "NoticeCheckbox":
                var skip = Localizer.GetString(Label.CommonSkip);
                return $"ticked {await (await Factory.MakeNoticeWithCheckboxDialogAsync(Lifetime)).ShowDialogAsync(Reason, skip, "", false, Lifetime)}";
            default:
                // Only "Notice" gets the long text; the other kinds pass an empty one.
                await (await MakeNoticeAsync(kind)).ShowDialogAsync(Question, kind == "Notice" ? Details() : "", false, Lifetime);
                return "read";
        }
    }

    private async Task<NoticeDialog> MakeNoticeAsync(string kind)
    {
        var picture = App.Assets.Load<Texture>("Look/Float.png")!;
        switch (kind)
        {
            case "NoticeSubText":
                var notice = await Factory.MakeNoticeSubTextDialogAsync(Lifetime);
                notice.ChangeSubText(Reason);
                return notice;
            case "Image":
                var image = Factory.MakeImageNoticeDialog();
                image.ChangeImage(picture);
                return image;
            case "ImageSubText":
                var both = await Factory.MakeImageNoticeTextDialogAsync(Lifetime);
                both.ChangeImage(picture, 0.5f);
                both.ChangeSubText(Reason);
                return both;
            // Takes "Notice" and any button name that no case knows.
            default:
                return Factory.MakeNoticeDialog();
        }
    }

    /// <summary>
    /// Returns the dialog in its own type, since the callers need what ConfirmDialog may lack, such
    /// as the ShowDialogAsync with a reason or CheckboxValue.
    /// </summary>
    private static T Named<T>(T dialog)
        where T : ConfirmDialog
    {
        dialog.SetupButton(Localizer.GetString(Label.ClosetSave));
        return dialog;
    }

    /// <summary>
    /// The same text nine times, each on a line of its own, to fill the notice with more than a
    /// sentence.
    /// </summary>
    private static string Details() => string.Join('\n', Enumerable.Repeat(Reason, 9));
}
