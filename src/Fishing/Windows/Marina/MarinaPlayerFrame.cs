/*
 * Draws one plate per seat from data that others push in. UpdateActiveFrame stores the latest
 * arrays and shows or hides the plates, and OnUpdate then uses those arrays to change the text of
 * taken seats at each interval. Names and boost balloons are set apart from this rotation and stay
 * until they are written again. OnCreate has to run first, because an empty seat takes its text
 * from the labels built there.
 */
namespace Tesmira.Fishing;

/// <summary>
/// The numeric order is the order of the rotation. With 2 types in it, the values 0 and 1 alternate
/// and NumberOfWins is not reached; 3 would include it.
/// </summary>
public enum PlayerFrameType
{
    PlayerLabel,
    Level,
    NumberOfWins,
}

/// <summary>
/// A plate for each seat. A taken one shows its player's role and level in turn, their name above it, and a balloon for an experience boost.
/// </summary>
public sealed class MarinaPlayerFrame : Component
{
    [Authored(Count = MarinaAvatarView.MaxAvatarNum)]
    private readonly List<SceneObject> _taken = [];

    [Authored(Count = MarinaAvatarView.MaxAvatarNum)]
    private readonly List<TextGraphic> _frameText = [];

    [Authored(Count = MarinaAvatarView.MaxAvatarNum)]
    private readonly List<TextGraphic> _nameText = [];

    [Authored(Count = MarinaAvatarView.MaxAvatarNum)]
    private readonly List<TextGraphic> _balloonText = [];

    [Authored]
    private readonly float _interval = 3;

    [Authored]
    private readonly int _frameTypesInRotation = 2;

    private string[] _labels = [];
    private bool[] _isTaken = [];
    private int[] _levels = [];
    private int[] _wins = [];
    private float _elapsed;
    /// <summary>
    /// The type that the next turn will write, not the one on show: OnUpdate writes first and
    /// advances afterwards.
    /// </summary>
    private PlayerFrameType _type;

    /// <summary>Each list has an entry for every seat.</summary>
    public void UpdateActiveFrame(bool[] isTaken, int[] playerLevel, int[] playerWin)
    {
        // Compares with the array kept from the last call, so the caller must pass a new array,
        // not a changed old one. Only a drop in the number of taken seats restarts the rotation.
        if (isTaken.Count(static taken => taken) < _isTaken.Count(static taken => taken))
        {
            _elapsed = 0;
            _type = PlayerFrameType.PlayerLabel;
        }
        _isTaken = isTaken;
        _levels = playerLevel;
        _wins = playerWin;
        for (var seat = 0; seat < _taken.Count; seat++)
        {
            _taken[seat].Active = isTaken[seat];
            if (isTaken[seat])
                continue;
            // An emptied seat gets its label and no boost, so the next player there doesn't start
            // with leftovers.
            _frameText[seat].Text = _labels[seat];
            SetActiveExp(seat, 0);
        }
    }

    public void SetName(int seat, string name) => _nameText[seat].Text = name;

    public void SetActiveExp(int index, int exp)
    {
        if (index >= 0 && index < _balloonText.Count)
        {
            _balloonText[index].Text = $"EXP {exp}%";
            _balloonText[index].Owner.Parent!.Active = exp > 0;
        }
    }

    protected override void OnCreate()
    {
        _labels =
        [
            .. _frameText.Select(static (_, seat) => GameLocalizer.GetString(seat == 0 ? "marina_label_seat_host" : "marina_label_seat_guest")),
        ];
        foreach (var (text, label) in _frameText.Zip(_labels))
            text.Text = label;
    }

    protected override void OnUpdate()
    {
        _elapsed += App.Time.Delta;
        if (_elapsed <= _interval)
            return;
        for (var seat = 0; seat < _isTaken.Length; seat++)
            if (_isTaken[seat])
                _frameText[seat].Text = GetFrameTextWithType(seat);
        _elapsed = 0;
        _type = (PlayerFrameType)(((int)_type + 1) % _frameTypesInRotation);
    }

    private string GetFrameTextWithType(int seat) =>
        _type switch
        {
            PlayerFrameType.Level => $"Level{_levels[seat]}",
            PlayerFrameType.NumberOfWins => $"Win {_wins[seat]}",
            _ => _labels[seat],
        };
}
