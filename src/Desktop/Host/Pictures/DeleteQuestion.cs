namespace Tesmira.Desktop;

/// <summary>Asks before a photo or movie of the album is deleted.</summary>
internal sealed class DeleteQuestion : HostScreen
{
    [Authored]
    private readonly Button _deleteButton;

    private Action _delete = static () => { };

    public override void Install() =>
        On(
            _deleteButton,
            () =>
            {
                Hide();
                _delete();
            }
        );

    /// <param name="delete">Called if the user says yes.</param>
    public void Ask(Action delete)
    {
        _delete = delete;
        Show();
    }
}
