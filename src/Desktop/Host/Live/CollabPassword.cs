/*
 * Turns a password dialog into one awaited answer: AskAsync shows it and takes the first value
 * from _answers, which Send and Back supply.
 */
namespace Tesmira.Desktop;

/// <summary>Asks a viewer for the password of a live's stage.</summary>
internal sealed class CollabPassword : HostScreen
{
    private readonly Subject<string?> _answers = new();

    [Authored]
    private readonly InputField _passwordField;

    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    public override void Install()
    {
        On(_okButton, Send);
        On(_cancelButton, Back);
        _passwordField.Submitted.Subscribe(_ => Send()).AddTo(this);
    }

    /// <summary>
    /// Doesn't hide the screen itself; the null ends AskAsync, which does.
    /// </summary>
    public override void Back() => _answers.OnNext(null);

    /// <summary>Null when the user gives up.</summary>
    public async Task<string?> AskAsync(CancellationToken cancel)
    {
        // Show comes before the focus moves, since it notes the earlier focus to return to.
        Show();
        _passwordField.Text = "";
        _passwordField.AutoFocus();
        // Hides the screen on an answer and on cancellation alike.
        using var shown = Disposable.Create(Hide);
        return await _answers.FirstAsync(cancel);
    }

    private void Send() => _answers.OnNext(_passwordField.Text);
}
