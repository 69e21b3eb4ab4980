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

    /// <summary>Runs before the dialog is shown; the factory brings it to the front with it.</summary>
    public Action? ShowCallback { private get; set; }

    /// <summary>Runs when the dialog begins to fade out.</summary>
    public Action? CloseAnimationStart { private get; set; }

    /// <summary>The owner's step at the end, after the answer.</summary>
    public Action? CloseAction { private get; set; }

    /// <summary>The last step; the factory destroys the dialog and its touch block with it.</summary>
    public Action? CloseActionFinish { private get; set; }

    /// <summary>True while no dialog of this class is open.</summary>
    public bool ShouldShowCheckOnly => !_uiCounter.ContainsUIName(GetType().Name);

    /// <summary>Dialogs that count as a screen of their own name it here before they are shown.</summary>
    protected DialogType DialogType { get; set; }

    /// <summary>What the dialog lies on, when the factory made it.</summary>
    internal ScreenTouchBlock? Block { private protected get; set; }

    /// <summary>Closes at once, without an answer.</summary>
    public void NativeDialogClose()
    {
        _isAnswered = true;
        ReleaseEntry();
        InvokeCloseAction();
    }

    /// <summary>Claims the place of this class. A second dialog of the class is dropped without an answer.</summary>
    protected bool ShouldShow()
    {
        _isCounted = _uiCounter.ShouldShow(GetType().Name);
        if (_isCounted)
            return true;
        InvokeCloseAction();
        Owner.Destroy();
        return false;
    }

    /// <summary>The dialog appears a frame later, when its texts have taken their places.</summary>
    protected void Show()
    {
        ShowCallbackInvoke();
        Owner.Active = false;
        AppearAsync().Forget();
    }

    /// <summary>For kinds that appear in a way of their own.</summary>
    protected void ShowCallbackInvoke() => ShowCallback?.Invoke();

    protected void InvokeCloseAction()
    {
        CloseAction?.Invoke();
        CloseActionFinish?.Invoke();
    }

    /// <summary>
    /// Makes the button an answer. With <paramref name="forbidClose"/> the dialog stays, with buttons that do nothing more, until its owner
    /// takes it away.
    /// </summary>
    protected void SetupButtonEvent(Button button, Action? callback, bool forbidClose = false) =>
        button.Clicked.Where(_ => !_isAnswered).Subscribe(_ => OnBeforeClose(() => Answer(callback, forbidClose))).AddTo(this);

    /// <summary>For a button that is no answer, such as a link. It is dead with the answer, while the dialog still fades.</summary>
    protected Observable<Unit> TapsOn(Button button) => button.Clicked.Where(_ => !_isAnswered);

    /// <summary>The back key acts like a tap on this button.</summary>
    protected void SetupBackKey(Button cancelButton) => BackKeyHelper.Subscribe(cancelButton, () => !_isAnswered, cancelButton.Click);

    /// <summary>Return presses this button; with null the one with the lamp.</summary>
    protected void SetupReturnKey(Button? button)
    {
        if (Block != null)
            Block.Marked = button;
    }

    /// <summary>A kind may do work of its own after a tap, and then close or not.</summary>
    protected virtual void OnBeforeClose(Action close) => close();

    /// <summary>
    /// Waits until no other dialog of this class is open, then shows this one. The task ends with the answer, cancelled with the
    /// token, and cancelled too when somebody destroys the dialog, so nobody waits for ever.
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
            while (!ShouldShowCheckOnly)
                await App.Frame.Next(end.Token);
            showDialog(result => answer.TrySetResult(result));
            return await answer.Task.WaitAsync(end.Token);
        }
        catch (OperationCanceledException) when (this != null)
        {
            _isAnswered = true;
            InvokeCloseAction();
            throw;
        }
    }

    protected override void OnDestroy() => ReleaseEntry();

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
                        InvokeCloseAction();
                    }
                }
            );
    }
}
