namespace Tesmira.Core;

/// <summary>
/// Base of every dialog. One dialog of a class is open at a time; the first tap on any button decides; the answer comes when the
/// dialog has faded.
/// </summary>
public abstract class BaseDialog : Component
{
    protected const float FadeTime = 0.4f;

    [Inject]
    private readonly UICounter _uiCounter;

    [Inject]
    private readonly IScreenService _screenService;

    private bool _isCounted;
    private bool _isAnswered;

    /// <summary>Runs before the dialog is shown; the factory uses it to bring the dialog to the front.</summary>
    public Action? ShowCallback { private get; set; }

    /// <summary>Runs when the dialog begins to fade out.</summary>
    public Action? CloseAnimationStart { private get; set; }

    /// <summary>Set by the dialog's owner; runs after the callback of the answer.</summary>
    public Action? CloseAction { private get; set; }

    /// <summary>Runs last; the factory uses it to destroy the dialog and its touch block.</summary>
    public Action? CloseActionFinish { private get; set; }

    /// <summary>True while no dialog of this class is open.</summary>
    public bool ShouldShowCheckOnly => !_uiCounter.ContainsUIName(GetType().Name);

    /// <summary>Whether it fades out after an answer, which takes effect at the end.</summary>
    public bool IsFading { get; private set; }

    /// <summary>Set before showing by dialogs that are reported to the host as a screen of their own.</summary>
    protected DialogType DialogType { get; set; }

    /// <summary>The touch block under the dialog; null if the factory didn't make the dialog.</summary>
    internal ScreenTouchBlock? Block { private protected get; set; }

    /// <summary>Closes at once, without an answer.</summary>
    public void NativeDialogClose()
    {
        _isAnswered = true;
        ReleaseEntry();
        InvokeCloseAction();
    }

    /// <summary>Registers this dialog as the open one of its class. If there is one already, this one is destroyed without an answer.</summary>
    protected bool ShouldShow()
    {
        _isCounted = _uiCounter.ShouldShow(GetType().Name);
        if (_isCounted)
            return true;
        InvokeCloseAction();
        Owner.Destroy();
        return false;
    }

    /// <summary>The dialog appears a frame later, when its texts have been laid out.</summary>
    protected void Show()
    {
        ShowCallbackInvoke();
        Owner.Active = false;
        AppearAsync().Forget();
    }

    /// <summary>For dialogs that have their own way to appear and don't call <see cref="Show"/>.</summary>
    protected void ShowCallbackInvoke() => ShowCallback?.Invoke();

    protected void InvokeCloseAction()
    {
        CloseAction?.Invoke();
        CloseActionFinish?.Invoke();
    }

    /// <summary>
    /// A click on the button answers the dialog. With <paramref name="forbidClose"/> the dialog stays, with buttons that do
    /// nothing more, until its owner closes it.
    /// </summary>
    protected void SetupButtonEvent(Button button, Action? callback, bool forbidClose = false) =>
        button
            .Clicked.Where(_ => !_isAnswered && !BackKeyHelper.IsLeaving(Owner))
            .Subscribe(_ => OnBeforeClose(button, () => Answer(callback, forbidClose)))
            .AddTo(this);

    /// <summary>Clicks on a button that doesn't answer the dialog, such as a link. Ignored once the dialog is answered and fades out.</summary>
    protected Observable<Unit> TapsOn(Button button) => button.Clicked.Where(_ => !_isAnswered);

    /// <summary>The back key acts like a tap on this button.</summary>
    protected void SetupBackKey(Button cancelButton) => BackKeyHelper.Subscribe(cancelButton, () => !_isAnswered, () => Leave(cancelButton.Click));

    /// <summary>The back key gives an answer of its own, for which there is no button.</summary>
    protected void SetupBackKey(Button cancelButton, Action callback) =>
        BackKeyHelper.Subscribe(cancelButton, () => !_isAnswered, () => Leave(() => Answer(callback, forbidClose: false)));

    /// <summary>The Enter key clicks this button, or the highlighted one if null.</summary>
    protected void SetupReturnKey(Button? button)
    {
        if (Block != null)
            Block.DefaultButton = button;
    }

    /// <summary>For a question that comes while something goes on behind it: that stays bright, and whoever writes, clicks or walks there can go on.</summary>
    protected void LeaveStageFree()
    {
        if (Block == null)
            return;
        Block.MakeClear();
        Block.LetThrough();
        Block.Owner.GetOrAdd<CanvasGroup>().BlocksKeys = false;
    }

    /// <summary>Override to do work after a click; the dialog only closes when <paramref name="close"/> is called.</summary>
    protected virtual void OnBeforeClose(Button button, Action close) => close();

    /// <summary>
    /// Waits until no other dialog of this class is open, then shows this one. The task completes with the answer. It is
    /// cancelled with the token, and also when the dialog is destroyed, so that nobody waits for ever.
    /// </summary>
    protected async Task<T> AskAsync<T>(Action<Action<T>> showDialog, CancellationToken cancellationToken)
    {
        var answer = new TaskCompletionSource<T>();
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken, Lifetime);
        try
        {
            // Its touch block must not cover the dialog that it waits for.
            if (!ShouldShowCheckOnly && Block != null)
                Block.Owner.Active = false;
            await App.Frame.Until(() => ShouldShowCheckOnly, end.Token);
            showDialog(result => answer.TrySetResult(result));
            return await answer.Task.WaitAsync(end.Token);
        }
        catch (OperationCanceledException) when (this != null)
        {
            _isAnswered = true;
            // A tap meant for the question would hit what lies beneath, such as a vote. But whoever taps on there, as to hook a fish, isn't held up.
            if (_isCounted)
                App.Ui.GuardFirstMoment(awaitsPause: false);
            InvokeCloseAction();
            throw;
        }
    }

    protected override void OnDestroy() => ReleaseEntry();

    /// <summary>
    /// The back key answers, and a click may go to what is behind at once. After other answers something can follow that such a click would disturb.
    /// </summary>
    private void Leave(Action answer)
    {
        answer();
        if (!IsFading || Block == null)
            return;
        Owner.Require<CanvasGroup>().TakesTouches = false;
        Block.MakeWay = Owner.Require<FadeOutAnimation>().Complete;
    }

    private void ReleaseEntry()
    {
        if (_isCounted)
            _uiCounter.Clear(GetType().Name);
        _isCounted = false;
    }

    private async Task AppearAsync()
    {
        await App.Frame.Next(Lifetime);
        _screenService.SetDialog(DialogType, Owner.Destroyed);
        Owner.Require<FadeInAnimation>().StartAnimation(FadeTime);
    }

    private void Answer(Action? callback, bool forbidClose)
    {
        if (_isAnswered)
            return;
        _isAnswered = true;
        if (forbidClose)
        {
            callback?.Invoke();
            return;
        }
        IsFading = true;
        CloseAnimationStart?.Invoke();
        Owner
            .Require<FadeOutAnimation>()
            .StartAnimation(
                FadeTime,
                recursive: true,
                () =>
                {
                    try
                    {
                        callback?.Invoke();
                    }
                    finally
                    {
                        IsFading = false;
                        InvokeCloseAction();
                    }
                }
            );
    }
}
