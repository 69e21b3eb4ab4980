using System.Globalization;

namespace Tesmira.MiniGames;

/// <summary>Somebody's icon; without one, their initial. It may have a text for the name beside it.</summary>
public sealed class PlayerIcon : Component
{
    [Authored]
    private readonly WebPicture _face;

    [Authored]
    private readonly TextGraphic _initial;

    [Authored]
    private readonly TextGraphic? _playerName;

    /// <summary>Null hides the icon.</summary>
    public void Show(Person? person)
    {
        Owner.Active = person is not null;
        if (person is null)
            return;
        _face.Show(person.IconUrl);
        _initial.Text = StringInfo.GetNextTextElement(person.Name).ToUpperInvariant();
        if (_playerName != null)
            _playerName.Text = person.Name;
    }
}
