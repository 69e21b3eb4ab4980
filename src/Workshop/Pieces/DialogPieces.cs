namespace Tesmira.Workshop;

/// <summary>Every kind of common dialog, in any language.</summary>
internal static class DialogPieces
{
    private static string Question => Localizer.GetString(Label.ClosetConfirmLookChangeBeforeSave);

    private static string Reason => Localizer.GetString(Label.ClosetConfirmLookChangeBeforeSaveSubtext);

    private static string Skip => Localizer.GetString(Label.CommonSkip);

    private static IEnumerable<string> Kinds =>
        [
            "Question",
            "Question with a reason",
            "Question with a tick",
            "Notice",
            "Long notice",
            "Notice with a reason",
            "Notice with a tick",
            "Picture",
            "Picture with a reason",
        ];

    [Piece("Dialogs/*", Each = nameof(Kinds))]
    private static void Dialog(Bench bench, string kind)
    {
        bench
            .Choice("Language", ["en", .. Localizer.AvailableLanguageList.Where(static language => language != "en")])
            .Subscribe(static language => Localizer.Setup(null, language, null));
        var answer = Task.FromResult("");
        bench.Step("Ask", Ask);
        if (kind.EndsWith("tick"))
            bench.Step("tap Checkbox");
        bench.Step("tap OkButton", "gone OkButton");
        var expected = kind.EndsWith("tick") ? "ok, ticked" : "ok";
        bench.Step(
            $"The answer is '{expected}'",
            async () =>
            {
                if (await answer != expected)
                    throw new InvalidOperationException($"It is '{await answer}'.");
            }
        );
        bench.Step("Ask again", Ask);
        bench.Step("see OkButton", "key Escape", "gone OkButton");

        void Ask() => answer = AskAsync(bench, kind);
    }

    private static async Task<string> AskAsync(Bench bench, string kind)
    {
        var dialogs = bench.Get<DialogFactory>();
        var end = bench.Lifetime;
        switch (kind)
        {
            case "Question":
                return Told(await Named(dialogs.MakeConfirmDialog()).ShowDialogAsync(Question, false, end));
            case "Question with a reason":
                return Told(await Named(dialogs.MakeSubTextDialog()).ShowDialogAsync(Question, Reason, false, end));
            case "Question with a tick":
                var confirm = Named(await dialogs.MakeConfirmWithCheckboxDialogAsync(end));
                return Told(await confirm.ShowDialogAsync(Question, Reason, Skip, false, end), confirm.CheckboxValue);
            case "Notice with a tick":
                return Told(true, await (await dialogs.MakeNoticeWithCheckboxDialogAsync(end)).ShowDialogAsync(Reason, Skip, "", false, end));
            default:
                var details = kind == "Long notice" ? string.Join('\n', Enumerable.Repeat(Reason, 9)) : "";
                await (await MakeNoticeAsync(dialogs, kind, end)).ShowDialogAsync(Question, details, false, end);
                return Told(true);
        }
    }

    private static async Task<NoticeDialog> MakeNoticeAsync(DialogFactory dialogs, string kind, CancellationToken end)
    {
        var picture = App.Assets.Load<Texture>("Look/Float.png")!;
        switch (kind)
        {
            case "Notice with a reason":
                var notice = await dialogs.MakeNoticeSubTextDialogAsync(end);
                notice.ChangeSubText(Reason);
                return notice;
            case "Picture":
                var image = dialogs.MakeImageNoticeDialog();
                image.ChangeImage(picture);
                return image;
            case "Picture with a reason":
                var both = await dialogs.MakeImageNoticeTextDialogAsync(end);
                both.ChangeImage(picture, 0.5f);
                both.ChangeSubText(Reason);
                return both;
            default:
                return dialogs.MakeNoticeDialog();
        }
    }

    private static string Told(bool isOk, bool isTicked = false) => (isOk ? "ok" : "no") + (isTicked ? ", ticked" : "");

    private static T Named<T>(T dialog)
        where T : ConfirmDialog
    {
        dialog.SetupButton(Localizer.GetString(Label.ClosetSave));
        return dialog;
    }
}
