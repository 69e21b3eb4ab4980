namespace Tesmira.Core;

/// <summary>
/// Stands in a window for what it begins with: shows that something is awaited, and after a failure says why and offers another try. It goes
/// when all is there.
/// </summary>
public sealed class OpeningPage : Component
{
    [Authored]
    private readonly SceneObject _waiting;

    [Authored]
    private readonly SceneObject _failure;

    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly Button _retryButton;

    /// <summary>Makes one in front of what the window shows so far.</summary>
    public static OpeningPage Create(SceneObject window) =>
        App.Assets.Load<ObjectTemplate>("Look/OpeningPage")!.Create(window).Require<OpeningPage>();

    /// <summary>Repeats the call, each time when the user asks for it, until it succeeds.</summary>
    public async Task<T> LoadAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> call,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    )
    {
        Owner.Active = true;
        while (true)
        {
            _waiting.Active = true;
            _failure.Active = false;
            var response = await call(cancellationToken);
            if (response.Ok)
            {
                Owner.Active = false;
                return response.Result;
            }
            // Also what leads elsewhere, such as maintenance, goes its way from there.
            errorHandler.LogError(response.Error);
            _waiting.Active = false;
            _failure.Active = true;
            _text.Text = response.Error.Message is { Length: > 0 } message ? message : Localizer.GetString(Label.ServerErrorErrorRetryMessage);
            await _retryButton.Clicked.FirstAsync(cancellationToken);
        }
    }
}
