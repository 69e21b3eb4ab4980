namespace Tesmira.Features;

/// <summary>What the result dialogs of all gachas share: their buttons, and taking turns with the reveal on stage.</summary>
public abstract class GachaResultDialogBase : BaseDialog
{
    /// <summary>From the lower edge to above the row in which viewers write and send hearts.</summary>
    private const float ViewersRowHeight = 74;
    private const float PaperRadius = 28;

    private readonly Subject<bool> _onShowDialog = new();
    private readonly Subject<Unit> _skipped = new();
    private readonly Subject<Unit> _closed = new();

    [Authored]
    private readonly Image _paper;

    [Inject]
    private readonly IScreenService _screens;

    [Inject]
    private readonly DialogCanvasHolder _dialogCanvasHolder;

    private bool _isClosed;

    /// <summary>True when it has appeared, false when it hides for the reveal of the next item.</summary>
    public Observable<bool> OnShowDialog => _onShowDialog;

    /// <summary>It was closed from outside, or is destroyed.</summary>
    public Observable<Unit> Closed => _closed;
    public Observable<Unit> OnClickSkip => _skipped;

    /// <summary>Null once it is gone.</summary>
    public SceneObject? DialogObject => this != null && !_isClosed ? Owner : null;

    /// <summary>The dialog that is reported to the host while the reveal plays.</summary>
    public abstract DialogType AnimationDialogType { get; }

    /// <summary>Covers the lower part of the view, or its right side in a wide window.</summary>
    [Authored]
    public SceneObject ResultSheet { get; private set; }

    [Authored]
    protected GachaDrawButton RedrawButton { get; private set; }

    [Authored]
    protected Button CloseResultButton { get; private set; }

    [Authored]
    protected Button TopRightCloseButton { get; private set; }

    [Authored]
    protected Button NextButton { get; private set; }

    [Authored]
    protected Button SkipButton { get; private set; }

    [Authored]
    protected Button TermButton { get; private set; }

    [Inject]
    protected INativeInterfaceOutput Host { get; private set; }

    public async Task ShowAsync(CancellationToken cancellationToken)
    {
        ShowCallbackInvoke();
        // The return key must not pay for another draw: the user may have pressed it for this one.
        SetupReturnKey(RedrawButton.Owner.Active ? CloseResultButton : null);
        Owner.Active = false;
        await App.Frame.Next(cancellationToken);
        if (DialogObject == null)
            return;
        _screens.SetDialog(DialogType, Owner.Destroyed.Merge(Owner.Deactivated));
        var group = Owner.Require<CanvasGroup>();
        Owner.Active = true;
        group.Alpha = 0;
        group.TakesTouches = false;
        await group.FadeTo(1, FadeTime).With(Ease.OutCubic).Finished(cancellationToken);
        if (DialogObject == null)
            return;
        group.TakesTouches = true;
        _onShowDialog.OnNext(true);
    }

    /// <summary>While the reveal plays, escape and return do what a tap on its button does.</summary>
    public void ForwardKeysTo(Button button)
    {
        SetupReturnKey(button);
        if (Owner.GetAbove<ScreenTouchBlock>() is { } block)
            block.OnTap = button.Click;
    }

    /// <summary>Closes the dialog at once, without what follows when the user closes it.</summary>
    public void Close()
    {
        if (DialogObject == null)
            return;
        End();
        NativeDialogClose();
    }

    /// <summary>Where the avatar stands beside the sheet, in render pixels from the left. Null where it stands above, as there is no room.</summary>
    public float? FindPlaceBesideSheet()
    {
        const float MinRoom = 0.72f;
        var sheet = ResultSheet.Rect.OnScreen();
        var middle = App.Screen.Width / 2f;
        // A viewer's card above the chat.
        if (sheet.Max.X < middle)
            return middle;
        if (sheet.Max.X < App.Screen.Width - 1 || sheet.X < MinRoom * sheet.Width)
            return null;
        return Math.Min(middle, Math.Max(sheet.X / 2, sheet.X - sheet.Width / 2));
    }

    public Task OnClickOkAsync() => NextClickAsync(RedrawButton.Button);

    public Task OnClickNextAsync() => NextClickAsync(NextButton);

    public Task OnClickCancelAsync() => NextClickAsync(CloseResultButton);

    public abstract int GetGachaItemListDisplayIndex();

    /// <summary>Goes on as if Next had been tapped.</summary>
    public abstract void OnClickNextInvoke();

    protected static TextGraphic LabelOf(Button button) => button.Owner.GetBelow<TextGraphic>(inactiveToo: true)!;

    /// <summary>Shows the item at the index; after the last, all together.</summary>
    protected abstract void ShowPage(int index);

    protected virtual void OnEnd() { }

    /// <summary>To viewers, what the owner sends would be in the owner's language. They read the name that their own server has for the prize.</summary>
    protected async Task ShowNameToViewerAsync(TextGraphic text, string sentName, Func<CancellationToken, Task<string?>> findName)
    {
        var newest = text.AcquireExclusiveToken();
        text.Text = sentName;
        // Goes on when the owner turns the page, since it brings the names of all prizes.
        var name = await findName(Lifetime);
        newest.ThrowIfCancellationRequested();
        text.Text = name ?? sentName;
    }

    /// <summary>For viewers, who go on chatting: shows the sheet as a card above the row in which they write, or above the chat in a wide window.</summary>
    protected void ShowAboveChat()
    {
        var block = Owner.GetAbove<ScreenTouchBlock>()!;
        block.LetThrough();
        // A viewer's next dialog must not open on the canvas of this card, with which it would close.
        _dialogCanvasHolder.ClearCanvas();
        // Hides the card while another dialog is open, which it would cover.
        App.Frame.Watch(() => App.Scene.GetAll<ScreenTouchBlock>().Any(other => other != block && !IsBesideCard(other)))
            .Subscribe(isOtherOpen => ResultSheet.Active = !isOtherOpen)
            .AddTo(this);
        App.Frame.Watch(() => LiveLayout.FindPlaceAboveChat(new(App.Screen.Width, App.Screen.Height), ResultSheet.Rect.MaxWidth))
            .Subscribe(place =>
            {
                ResultSheet.Rect.Pivot = new Vector2(place is null ? 0.5f : 0, 0);
                ResultSheet.Rect.Position = place ?? new Vector2(0, ViewersRowHeight);
            })
            .AddTo(this);
        _paper.Radius = new Vector4(PaperRadius);
    }

    /// <summary>Whether it is a sheet for which a wide window has room.</summary>
    private bool IsBesideCard(ScreenTouchBlock other) =>
        other.Owner.GetBelow<RiseAnimation>() is { } sheet && sheet.Owner.Rect.OnScreen().X >= ResultSheet.Rect.OnScreen().Max.X;

    protected void Next()
    {
        Host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogNext());
        Reveal(GetGachaItemListDisplayIndex() + 1);
    }

    /// <summary>Goes on to the next item with a guarantee or four stars. Five do not stop it, unlike in <see cref="IRarity.IsSpecial"/>.</summary>
    protected void Skip(IEnumerable<IRarity> items)
    {
        Host.SendEvent(NativeEventUserEventLog.MakeSelectContentGachaDrawResultDialogSkip());
        var next = GetGachaItemListDisplayIndex() + 1;
        Reveal(next + items.Skip(next).TakeWhile(static item => item is { RarityValue: not 4, GuaranteeTypeValue: 0 }).Count());
        _skipped.OnNext(Unit.Default);
    }

    /// <summary>Dialogs that follow must not open on the canvas of the reveal, which is destroyed a moment later.</summary>
    protected override void OnBeforeClose(Button button, Action close)
    {
        _dialogCanvasHolder.ClearCanvas();
        close();
    }

    protected override void OnDestroy()
    {
        End();
        base.OnDestroy();
    }

    private static Task NextClickAsync(Button button)
    {
        var click = new TaskCompletionSource();
        button.Clicked.Take(1).Subscribe(_ => click.SetResult()).AddTo(button);
        return click.Task.WaitAsync(button.Lifetime);
    }

    private void Reveal(int index)
    {
        ShowPage(index);
        Owner.Active = false;
        _onShowDialog.OnNext(false);
    }

    private void End()
    {
        if (_isClosed)
            return;
        _isClosed = true;
        _dialogCanvasHolder.ClearCanvas();
        OnEnd();
        _closed.OnNext(Unit.Default);
    }
}
