namespace Tesmira.Core;

/// <summary>
/// Base of every dialog. One dialog of a class is open at a time; the first tap on any button decides; the answer comes when the
/// dialog has faded.
/// </summary>
public abstract class BaseDialog : Component
{
    private const float FadeTime = 0.4f;

    [Inject]
    private readonly UICounter _uiCounter;

    [Inject]
    private readonly IScreenService _screenService;

    private readonly CompositeDisposable _buttonEvents = [];
    private ScreenTouchBlock _block = null!;
    private bool _isCounted;
    private bool _isAnswered;

    /// <summary>Dialogs that count as a screen of their own name it here.</summary>
    protected virtual DialogType DialogType => DialogType.None;

    /// <summary>Lies on the block from now on and goes with it.</summary>
    internal void LieOn(ScreenTouchBlock block) => _block = block;

    /// <summary>Closes at once, without an answer.</summary>
    public void Close()
    {
        _isAnswered = true;
        Owner.Destroy();
    }

    /// <summary>
    /// Waits until no other dialog of this class is open, then shows this one. The task ends with the answer, cancelled with the
    /// token, and cancelled too when somebody destroys the dialog, so nobody waits for ever.
    /// </summary>
    protected async Task<T> AskAsync<T>(Action<Action<T>> wire, CancellationToken cancellationToken)
    {
        var answer = new TaskCompletionSource<T>();
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken, Lifetime);
        try
        {
            while (!_uiCounter.ShouldShow(GetType()))
                await App.Frame.Next(end.Token);
            _isCounted = true;
            wire(result => answer.TrySetResult(result));
            await ShowAsync(end.Token);
            return await answer.Task.WaitAsync(end.Token);
        }
        catch (OperationCanceledException)
        {
            if (this != null)
                Close();
            throw;
        }
    }

    /// <summary>
    /// Makes the button an answer. With <paramref name="forbidClose"/> the dialog stays, with buttons that do nothing more, until its owner
    /// takes it away.
    /// </summary>
    protected void SetupButtonEvent(Button button, Action callback, bool forbidClose) =>
        button.Clicked.Subscribe(_ => AnswerAsync(callback, forbidClose).Forget()).AddTo(_buttonEvents);

    protected override void OnDestroy()
    {
        _buttonEvents.Dispose();
        if (_block != null)
            _block.Owner.Destroy();
        if (_isCounted)
            _uiCounter.Clear(GetType());
    }

    /// <summary>The dialog appears a frame later, when its texts have taken their places.</summary>
    private async Task ShowAsync(CancellationToken cancel)
    {
        _block.FadeIn();
        await App.Frame.Next(cancel);
        _screenService.SetDialog(DialogType, Owner.Destroyed);
        Owner.Require<FadeInAnimation>().StartAsync(FadeTime).Forget();
    }

    private async Task AnswerAsync(Action callback, bool forbidClose)
    {
        if (_isAnswered)
            return;
        _isAnswered = true;
        if (!forbidClose)
        {
            _block.FadeOut();
            await Owner.Require<FadeOutAnimation>().StartAsync(FadeTime);
        }
        callback();
        if (!forbidClose)
            Close();
    }
}
