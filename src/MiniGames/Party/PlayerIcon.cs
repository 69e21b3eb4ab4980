using System.Globalization;

namespace Tesmira.MiniGames;

/// <summary>Somebody's icon; without one, their initial. It may have a text for the name beside it, and at the end of a game the player's place.</summary>
public sealed class PlayerIcon : Component
{
    /// <summary>Of gold, silver and bronze; the fourth place has none.</summary>
    private static readonly Color[] Medals = [new(1, 0.784f, 0.239f), new(0.769f, 0.8f, 0.878f), new(0.91f, 0.647f, 0.447f), Color.White];

    [Authored]
    private readonly WebPicture _face;

    [Authored]
    private readonly TextGraphic _initial;

    [Authored]
    private readonly TextGraphic? _playerName;

    [Authored]
    private readonly Image _medal;

    [Authored]
    private readonly TextGraphic _medalText;

    /// <summary>Null hides the icon.</summary>
    /// <param name="place">Counted from 1, the same for all in a tie; 0 for none.</param>
    public void Show(Person? person, int place = 0)
    {
        _medal.Owner.Active = place > 0;
        _medal.Color = Medals[Math.Clamp(place, 1, Medals.Length) - 1];
        _medalText.Text = $"{place}";
        Owner.Active = person is not null;
        if (person is null)
            return;
        _face.Show(person.IconUrl);
        _initial.Text = StringInfo.GetNextTextElement(person.Name).ToUpperInvariant();
        if (_playerName != null)
            _playerName.Text = person.Name;
    }
}
