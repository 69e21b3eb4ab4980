namespace Tesmira.MiniGames;

/// <summary>A player's icon and name, with the button that picks the player.</summary>
public sealed class PlayerChoice : Component
{
    [Authored]
    private readonly Button _pick;

    [Authored]
    private readonly TextGraphic _label;

    private string _pumloId = "";

    public bool CanPick => _pick.Owner.ActiveInScene;

    public Observable<string> Chosen => _pick.Clicked.Select(_ => _pumloId);

    /// <param name="action">What the button says; null hides it.</param>
    /// <param name="place">The player's place at the end of the game; 0 for none.</param>
    public void Show(Person? person, string? action, int place = 0)
    {
        Owner.Require<PlayerIcon>().Show(person, place);
        _pumloId = person?.PumloId ?? "";
        _pick.Owner.Active = action is not null;
        _label.Text = action ?? "";
    }
}
