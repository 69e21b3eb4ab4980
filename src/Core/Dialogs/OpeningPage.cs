namespace Tesmira.Core;

/// <summary>
/// Placeholder in a window while its first data loads. Shows a loading indicator, and after a failure the reason and a retry
/// button. Hidden when the data has arrived.
/// </summary>
public sealed class OpeningPage : Component
{
    private const float RetrySeconds = NetworkUtil.DefaultBackgroundRetryDelay / 1000f;

    private CancellationTokenSource? _load;
    private CancellationTokenSource? _pause;

    [Authored]
    private readonly SceneObject _waiting;

    [Authored]
    private readonly SceneObject _failure;

    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly Button _retryButton;

    /// <summary>
    /// Retries the call until it succeeds: when the user asks for it, and every few seconds automatically, so that the window fills as soon as
    /// the servers work again. A call that they refuse is only retried when the user asks for it. The next load on the page cancels this one.
    /// </summary>
    public Task<T> LoadAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> call,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => LoadAsync(call, errorHandler.LogError, cancellationToken);

    /// <inheritdoc cref="LoadAsync{T}(Func{CancellationToken, Task{APIResponse{T}}}, IErrorHandler, CancellationToken)"/>
    /// <param name="log">Called with each failure.</param>
    public async Task<T> LoadAsync<T>(Func<CancellationToken, Task<APIResponse<T>>> call, Action<PumloError> log, CancellationToken cancellationToken)
    {
        var replaced = CancellationTokenSourceHelper.Recreate(ref _load);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(replaced, cancellationToken, Lifetime);
        Owner.Active = true;
        ShowWaiting(true);
        while (true)
        {
            var response = await call(end.Token);
            end.Token.ThrowIfCancellationRequested();
            if (response.Ok)
            {
                Owner.Active = false;
                return response.Result;
            }
            // The error handler behind it also does what the error requires, such as closing the view for maintenance.
            log(response.Error);
            _text.Text = response.Error.Message is { Length: > 0 } message ? message : Localizer.GetString(Label.ServerErrorErrorRetryMessage);
            ShowWaiting(false);
            await PauseAsync(response.Error.IsRefusal ? float.PositiveInfinity : RetrySeconds, end.Token);
        }
    }

    protected override void OnCreate() => _retryButton.Clicked.Subscribe(_ => TryAgain()).AddTo(this);

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _load);
        CancellationTokenSourceHelper.SafeRelease(ref _pause);
    }

    /// <summary>Ends the pause before the next attempt. If an attempt is already running, no second one starts.</summary>
    private void TryAgain()
    {
        ShowWaiting(true);
        CancellationTokenSourceHelper.SafeRelease(ref _pause);
    }

    private async Task PauseAsync(float seconds, CancellationToken cancellationToken)
    {
        var pause = CancellationTokenSourceHelper.Recreate(ref _pause);
        using var either = CancellationTokenSource.CreateLinkedTokenSource(pause, cancellationToken);
        // "Try again" cancels the pause, for which WhenAny doesn't throw.
        await Task.WhenAny(App.Frame.Delay(seconds, either.Token));
        cancellationToken.ThrowIfCancellationRequested();
    }

    private void ShowWaiting(bool isWaiting)
    {
        _waiting.Active = isWaiting;
        _failure.Active = !isWaiting;
    }
}
