/*
 * Turns the buttons of a comment menu into streams that the caller subscribes to, and manages how
 * the menu opens and closes. The factory puts the menu inside a touch block, wires both together,
 * opens the menu and returns it. The close button, the back key and a tap on the block all lead to
 * Close, which reports completion once, and that report destroys the block.
 */
namespace Tesmira.Features;

/// <summary>A menu for one comment, for hosts that have none of their own.</summary>
public sealed class CommentMenuDialog : Component
{
    [Authored]
    private readonly Button _commentCopyButton;

    [Authored]
    private readonly Button _moderatorAddButton;

    [Authored]
    private readonly Button _moderatorRemoveButton;

    [Authored]
    private readonly Button _commentHideButton;

    [Authored]
    private readonly Button _commentBanButton;

    [Authored]
    private readonly Button _commentUnBanButton;

    [Authored]
    private readonly Button _closeButton;

    private readonly Subject<Unit> _onCompleteClose = new();
    /// <summary>
    /// Makes Close a no-op before Open and after the first Close, so completion isn't reported
    /// twice for one opening.
    /// </summary>
    private bool _isOpen;

    public Observable<Unit> OnClickCommentCopy => _commentCopyButton.Clicked;
    public Observable<Unit> OnClickModeratorAdd => _moderatorAddButton.Clicked;
    public Observable<Unit> OnClickModeratorRemove => _moderatorRemoveButton.Clicked;
    public Observable<Unit> OnClickCommentHide => _commentHideButton.Clicked;
    public Observable<Unit> OnClickCommentBan => _commentBanButton.Clicked;
    public Observable<Unit> OnClickCommentUnBan => _commentUnBanButton.Clicked;
    public Observable<Unit> OnCompleteClose => _onCompleteClose;

    public void Open()
    {
        _closeButton.Interactable = true;
        _isOpen = true;
    }

    public void Close()
    {
        if (!_isOpen)
            return;

        _closeButton.Interactable = false;
        // Lowered before the report, so a subscriber that calls Close again returns at the check
        // above.
        _isOpen = false;
        _onCompleteClose.OnNext(default);
    }

    protected override void OnStart() => _closeButton.ClickedOrBackKey().Subscribe(_ => Close()).AddTo(this);

    public sealed class Factory : Factory<CommentMenuDialog>;
}

/// <summary>Opens the menu above a transparent touch block; a tap outside the menu closes it.</summary>
public sealed class CommentMenuDialogFactory(CommentMenuDialog.Factory dialogs, ScreenTouchBlock.Factory blocks, UIManager uiManager)
{
    public CommentMenuDialog Make()
    {
        var block = blocks.Create();
        var dialog = dialogs.Create();
        block.Owner.SetParent(uiManager.MiddleCanvas, Keep.Local);
        dialog.Owner.SetParent(block.Owner, Keep.Local);
        block.MakeClear();
        block.OnTap = dialog.Close;
        // The dialog is a child of the block, so it is the block that has to go when the menu
        // closes.
        dialog.OnCompleteClose.Subscribe(_ => block.Destroy()).AddTo(dialog);
        dialog.Open();
        return dialog;
    }
}
