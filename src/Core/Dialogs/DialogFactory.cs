namespace Tesmira.Core;

/// <summary>
/// Makes dialogs and lays them over the window. The async methods first wait until no dialog of the class is open. A
/// feature's own dialogs come through extension methods that call the generic ones.
/// </summary>
public sealed class DialogFactory(Container container, DialogCanvasHolder dialogCanvasHolder, UICounter uiCounter)
{
    public ConfirmDialog MakeConfirmDialog() => MakeDialog<ConfirmDialog.Factory, ConfirmDialog>();

    public SubTextDialog MakeSubTextDialog() => MakeDialog<SubTextDialog.Factory, SubTextDialog>();

    public NoticeDialog MakeNoticeDialog() => MakeDialog<NoticeDialog.Factory, NoticeDialog>();

    public ImageNoticeDialog MakeImageNoticeDialog() => MakeDialog<ImageNoticeDialog.Factory, ImageNoticeDialog>();

    public Task<ConfirmDialog> MakeConfirmDialogAsync(CancellationToken cancellationToken) =>
        MakeDialogAsync<ConfirmDialog.Factory, ConfirmDialog>(cancellationToken);

    public Task<ConfirmWithCheckboxDialog> MakeConfirmWithCheckboxDialogAsync(CancellationToken cancellationToken) =>
        MakeDialogAsync<ConfirmWithCheckboxDialog.Factory, ConfirmWithCheckboxDialog>(cancellationToken);

    public Task<SubTextDialog> MakeSubTextDialogAsync(CancellationToken cancellationToken) =>
        MakeDialogAsync<SubTextDialog.Factory, SubTextDialog>(cancellationToken);

    public Task<NoticeDialog> MakeNoticeDialogAsync(CancellationToken cancellationToken) =>
        MakeDialogAsync<NoticeDialog.Factory, NoticeDialog>(cancellationToken);

    public Task<NoticeSubTextDialog> MakeNoticeSubTextDialogAsync(CancellationToken cancellationToken) =>
        MakeDialogAsync<NoticeSubTextDialog.Factory, NoticeSubTextDialog>(cancellationToken);

    public Task<NoticeWithCheckboxDialog> MakeNoticeWithCheckboxDialogAsync(CancellationToken cancellationToken) =>
        MakeDialogAsync<NoticeWithCheckboxDialog.Factory, NoticeWithCheckboxDialog>(cancellationToken);

    public Task<ImageNoticeSubTextDialog> MakeImageNoticeTextDialogAsync(CancellationToken cancellationToken) =>
        MakeDialogAsync<ImageNoticeSubTextDialog.Factory, ImageNoticeSubTextDialog>(cancellationToken);

    /// <summary>Shows a message, and completes when the user has read it. False if they have closed it with the back key.</summary>
    /// <param name="details">Scroll below the message.</param>
    /// <param name="forbidClose">The message stays even then.</param>
    public async Task<bool> NotifyAsync(string message, CancellationToken cancellationToken, string details = "", bool forbidClose = false)
    {
        var dialog = await MakeNoticeDialogAsync(cancellationToken);
        await dialog.ShowDialogAsync(message, details, forbidClose, cancellationToken);
        return !dialog.IsLeft;
    }

    /// <summary>Asks a question with two answers. True for OK. The highlighted button is the one that changes nothing, unless told otherwise.</summary>
    public async Task<bool> ConfirmAsync(
        string question,
        string okLabel,
        string cancelLabel,
        CancellationToken cancellationToken,
        ButtonHighlight highlight = ButtonHighlight.Left
    )
    {
        var dialog = await MakeConfirmDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(okLabel), Localizer.GetString(cancelLabel), highlight);
        return await dialog.ShowDialogAsync(question, forbidClose: false, cancellationToken);
    }

    /// <summary>The same with a text below the question, such as what follows from the answer.</summary>
    public async Task<bool> ConfirmAsync(
        string question,
        string subText,
        string okLabel,
        string cancelLabel,
        CancellationToken cancellationToken,
        ButtonHighlight highlight = ButtonHighlight.Left
    )
    {
        var dialog = await MakeSubTextDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(okLabel), Localizer.GetString(cancelLabel), highlight);
        return await dialog.ShowDialogAsync(question, subText, forbidClose: false, cancellationToken);
    }

    /// <summary>Asks before edits are lost. True to go on without them.</summary>
    public async Task<bool> ConfirmDiscardAsync(
        CancellationToken cancellationToken,
        string questionLabel = Label.CommonConfirmDiscard,
        string subTextLabel = Label.CommonConfirmDiscardSubtext,
        string okLabel = Label.CommonLeave
    )
    {
        using var asking = App.UnsavedWork.HoldQuestion();
        return await ConfirmAsync(
            Localizer.GetString(questionLabel),
            Localizer.GetString(subTextLabel),
            okLabel,
            Label.CommonKeepEditing,
            cancellationToken
        );
    }

    /// <summary>The touch block appears at once, the dialog only when it is shown.</summary>
    public TDialog MakeDialog<TFactory, TDialog>(SceneObject? specificParent = null)
        where TFactory : Factory<TDialog>
        where TDialog : BaseDialog
    {
        var (dialog, block) = MakeOnBlock<TFactory, TDialog>(specificParent);
        dialog.Owner.Active = false;
        dialog.ShowCallback = () =>
        {
            if (!block.Owner.Active)
                block.FadeIn();
            block.Owner.SiblingIndex = int.MaxValue;
            dialog.Owner.Active = true;
        };
        return dialog;
    }

    public async Task<TDialog> MakeDialogAsync<TFactory, TDialog>(CancellationToken cancellationToken, SceneObject? specificParent = null)
        where TFactory : Factory<TDialog>
        where TDialog : BaseDialog
    {
        await App.Frame.Until(() => !uiCounter.ContainsUIName(typeof(TDialog).Name), cancellationToken);
        return MakeDialog<TFactory, TDialog>(specificParent);
    }

    /// <summary>Makes a dialog that appears at once and doesn't dim what is behind it.</summary>
    public TDialog MakeDialogThroughTapForViewer<TFactory, TDialog>(SceneObject? specificParent = null)
        where TFactory : Factory<TDialog>
        where TDialog : BaseDialog
    {
        var (dialog, block) = MakeOnBlock<TFactory, TDialog>(specificParent);
        block.MakeClear();
        dialog.ShowCallback = () => block.Owner.Active = true;
        return dialog;
    }

    /// <summary>Makes a dialog that appears at once, and hides everything else on the canvas until it closes.</summary>
    public TDialog MakeResultDialog<TFactory, TDialog>(SceneObject? canvas)
        where TFactory : Factory<TDialog>
        where TDialog : BaseDialog
    {
        var parent = dialogCanvasHolder.GetCanvas(canvas);
        var hidden = parent.Children.Where(child => child.Active).Select(child => child.Get<CanvasGroup>()).OfType<CanvasGroup>().ToArray();
        SetAlpha(0);
        var dialog = MakeDialogThroughTapForViewer<TFactory, TDialog>(parent);
        dialog.CloseAction = () => SetAlpha(1);
        return dialog;

        void SetAlpha(float alpha)
        {
            foreach (var group in hidden)
                if (group != null)
                    group.Alpha = alpha;
        }
    }

    private (TDialog Dialog, ScreenTouchBlock Block) MakeOnBlock<TFactory, TDialog>(SceneObject? specificParent)
        where TFactory : Factory<TDialog>
        where TDialog : BaseDialog
    {
        var block = container.Resolve<ScreenTouchBlock.Factory>().Create();
        block.Owner.SetParent(dialogCanvasHolder.GetCanvas(specificParent), Keep.Local);
        block.FadeIn();
        var dialog = container.Resolve<TFactory>().Create();
        dialog.Owner.SetParent(block.Owner, Keep.Local);
        dialog.Block = block;
        dialog.CloseAnimationStart = block.FadeOut;
        dialog.CloseActionFinish = block.Destroy;
        dialog.Owner.Destroyed.Subscribe(_ => block.Destroy()).AddTo(block);
        return (dialog, block);
    }
}
