/*
 * Shows common dialogs on a bench and adds steps that press their buttons. Dialog takes one of the
 * Kinds, opens it through AskAsync and compares the answer, turned into text, with the expected
 * one; choosing a language asks again. AskAsync handles the dialogs that return a result and
 * leaves the plain notices to MakeNoticeAsync. The remaining pieces each show one dialog with
 * sample data, built by Make, which destroys it when the bench's lifetime ends.
 */
namespace Tesmira.Workshop;

/// <summary>Every kind of common dialog, in any language.</summary>
internal static class DialogPieces
{
    /// <summary>
    /// Not the name of a type but an extra kind: a NoticeDialog with so much text that its layout
    /// is put to the test.
    /// </summary>
    private const string LongNotice = "Long notice";

    /// <summary>
    /// Looked up at each use, like the two below, so that it follows the language set last. A
    /// static field would keep the first one.
    /// </summary>
    private static string Question => Localizer.GetString(Label.ClosetConfirmLookChangeBeforeSave);

    private static string Reason => Localizer.GetString(Label.ClosetConfirmLookChangeBeforeSaveSubtext);

    private static string Skip => Localizer.GetString(Label.CommonSkip);

    /// <summary>
    /// Found by reflection, so a new concrete dialog in this assembly is listed by itself. It still
    /// needs a case in AskAsync or MakeNoticeAsync.
    /// </summary>
    private static IEnumerable<string> Kinds =>
        typeof(BaseDialog)
            .Assembly.GetTypes()
            .Where(static type => type.IsSubclassOf(typeof(BaseDialog)) && !type.IsAbstract)
            .Select(static type => type.Name)
            .Append(LongNotice);

    [Piece("Dialogs/*", Each = nameof(Kinds))]
    private static void Dialog(Bench bench, string kind)
    {
        // The file is named after the type, so ConfirmDialog leads to ConfirmDialog.xml. Only the
        // long notice has to borrow the name of NoticeDialog.
        bench.Source = $"content/built-in/Tesmira/Prefabs/Common/{(kind == LongNotice ? nameof(NoticeDialog) : kind)}.xml";
        // Both variables are shared with Ask, which replaces them each time. The steps therefore
        // await the dialog asked last, not this empty answer.
        var answer = Task.FromResult("");
        var open = new CancellationTokenSource();
        // English comes first and is filtered out of the rest, so it isn't listed twice.
        bench
            .Choice("Language", ["en", .. Localizer.AvailableLanguageList.Where(static language => language != "en")])
            .Subscribe(language =>
            {
                // Must come before Ask, because the dialog's texts are looked up while it is being
                // asked.
                Localizer.Setup(null, language, null);
                Ask();
            });
        // Ticks the box while the dialog is still open, which is why ", ticked" is expected below.
        if (kind.Contains("Checkbox"))
            bench.Step("tap Checkbox");
        bench.Step("tap OkButton", "gone OkButton");
        var expected = kind.Contains("Checkbox") ? "ok, ticked" : "ok";
        bench.Step(
            $"The answer is '{expected}'",
            async () =>
            {
                // The step before has closed the dialog, so the task can finish. An exception from
                // AskAsync also surfaces here, as nothing else awaits it.
                if (await answer != expected)
                    throw new InvalidOperationException($"It is '{await answer}'.");
            }
        );
        bench.Step("Ask again", Ask);
        // Tests only that Escape closes the dialog that was asked again; its answer isn't
        // compared.
        bench.Step("see OkButton", "key Escape", "gone OkButton");

        void Ask()
        {
            // Cancels the token of the dialog before, so that it doesn't stay under the new one.
            // The new token also ends with the bench.
            open.Cancel();
            open = CancellationTokenSource.CreateLinkedTokenSource(bench.Lifetime);
            answer = AskAsync(bench, kind, open.Token);
        }
    }

    /// <summary>A viewer asks the owner of a live for a place on stage.</summary>
    [Piece("Dialogs/CollabRequestDialog")]
    private static void Request(Bench bench)
    {
        // Not awaited, since the task lasts as long as the dialog and the step that closes it is
        // only added below.
        Make<CollabRequestDialog.Factory, CollabRequestDialog>(bench).ShowDialogAsync("Hana", null, bench.Lifetime).Forget();
        bench.Step("tap OkButton", "gone OkButton");
    }

    [Piece("Dialogs/ProfileDialog")]
    private static void Profile(Bench bench)
    {
        var user = new StreamerUser { Nickname = "Hana", Description = Reason };
        Make<ProfileDialog.Factory, ProfileDialog>(bench).ShowDialog(user, static () => { });
        bench.Step("tap OkButton", "gone OkButton");
    }

    /// <summary>What the user's streaming software needs.</summary>
    [Piece("Dialogs/CustomRtmpPrepareDialog")]
    private static void StreamingSoftware(Bench bench)
    {
        var dialog = Make<CustomRtmpPrepareDialog.Factory, CustomRtmpPrepareDialog>(bench);
        dialog.SetupButton(Localizer.GetString(Label.LivePrepareStart), Localizer.GetString(Label.CommonCancel));
        var urls = Localizer.GetFormattedString(Label.LivePrepareCustomRtmpUrls, "rtmp://127.0.0.1/live", "key", "https://live.example/1");
        dialog.ShowDialog(Localizer.GetString(Label.LivePrepareMessage), urls, static () => { }, static () => { }, static () => { });
        // The share button only has to be there; it is the cancel button that closes the dialog.
        bench.Step("see ShareButton", "tap CancelButton", "gone CancelButton");
    }

    [Piece("Dialogs/GachaBonusAcquiredDialog")]
    private static void Bonus(Bench bench)
    {
        Make<GachaBonusAcquiredDialog.Factory, GachaBonusAcquiredDialog>(bench).ShowDialogAsync(BonusAfter(10), bench.Lifetime).Forget();
        bench.Step("tap CloseButton", "gone CloseButton");
    }

    [Piece("Dialogs/GachaRewardListDialog")]
    private static void Bonuses(Bench bench)
    {
        var rewards = new[] { 5, 10, 20 }.Select(static draws => new GachaReward(GachaRewardType.Bonus, draws, BonusAfter(draws), null));
        Make<GachaRewardListDialog.Factory, GachaRewardListDialog>(bench).ShowDialogAsync([.. rewards], 7, bench.Lifetime).Forget();
        bench.Step("tap CloseButton", "gone CloseButton");
    }

    private static GachaBonusItem BonusAfter(int draws) => new(1, draws, 1, 3, "", []);

    /// <summary>
    /// For dialogs that have a factory of their own. Those shown without a token have nothing else
    /// here to remove them when the bench ends.
    /// </summary>
    private static T Make<TFactory, T>(Bench bench)
        where TFactory : Factory<T>
        where T : BaseDialog
    {
        var dialog = bench.Get<DialogFactory>().MakeDialog<TFactory, T>();
        bench.Lifetime.Register(() => dialog.Owner.Destroy());
        return dialog;
    }

    /// <summary>
    /// Gives "ok" or "no", with ", ticked" added for a ticked box, which is the text that Dialog's
    /// step compares.
    /// </summary>
    private static async Task<string> AskAsync(Bench bench, string kind, CancellationToken end)
    {
        var dialogs = bench.Get<DialogFactory>();
        switch (kind)
        {
            case nameof(ConfirmDialog):
                return ResultText(await Named(dialogs.MakeConfirmDialog()).ShowDialogAsync(Question, false, end));
            case nameof(SubTextDialog):
                return ResultText(await Named(dialogs.MakeSubTextDialog()).ShowDialogAsync(Question, Reason, false, end));
            case nameof(ConfirmWithCheckboxDialog):
                var confirm = Named(await dialogs.MakeConfirmWithCheckboxDialogAsync(end));
                // Arguments are evaluated from left to right, so the box is read only after the
                // user has answered.
                return ResultText(await confirm.ShowDialogAsync(Question, Reason, Skip, false, end), confirm.CheckboxValue);
            case nameof(NoticeWithCheckboxDialog):
                // This dialog's own result is whether the box is ticked. A notice can't be
                // declined, so the first part is fixed: a ticked box gives "ok, ticked".
                return ResultText(true, await (await dialogs.MakeNoticeWithCheckboxDialogAsync(end)).ShowDialogAsync(Reason, Skip, "", false, end));
            default:
                // Nine copies of the reason, one below the other, for the long notice; the other
                // notices get no details.
                var details = kind == LongNotice ? string.Join('\n', Enumerable.Repeat(Reason, 9)) : "";
                await (await MakeNoticeAsync(dialogs, kind, end)).ShowDialogAsync(Question, details, false, end);
                return ResultText(true);
        }
    }

    /// <summary>
    /// All kinds made here are NoticeDialogs, so the caller can show them in the same way. Pictures
    /// and sub-texts are set before that.
    /// </summary>
    private static async Task<NoticeDialog> MakeNoticeAsync(DialogFactory dialogs, string kind, CancellationToken end)
    {
        var picture = MyResources.LoadResourcesTexture2D("Gacha/ColorExchangeableGacha")!;
        switch (kind)
        {
            case nameof(NoticeSubTextDialog):
                var notice = await dialogs.MakeNoticeSubTextDialogAsync(end);
                notice.ChangeSubText(Reason);
                return notice;
            case nameof(ImageNoticeDialog):
                var image = dialogs.MakeImageNoticeDialog();
                image.ChangeImage(picture);
                return image;
            case nameof(ImageNoticeSubTextDialog):
                var both = await dialogs.MakeImageNoticeTextDialogAsync(end);
                both.ChangeImage(picture, 0.5f);
                both.ChangeSubText(Reason);
                return both;
            case nameof(NoticeDialog) or LongNotice:
                return dialogs.MakeNoticeDialog();
            default:
                // Reached by a type that Kinds has found but no case handles. The exception is
                // kept in the answer's task until a step awaits it.
                throw new NotSupportedException($"Nobody has said how {kind} is asked.");
        }
    }

    private static string ResultText(bool isOk, bool isTicked = false) => (isOk ? "ok" : "no") + (isTicked ? ", ticked" : "");

    /// <summary>
    /// Returns the dialog as its own type, so that callers can still reach what ConfirmDialog
    /// lacks, such as CheckboxValue. The label is set before the dialog is shown.
    /// </summary>
    private static T Named<T>(T dialog)
        where T : ConfirmDialog
    {
        dialog.SetupButton(Localizer.GetString(Label.ClosetSave));
        return dialog;
    }
}
