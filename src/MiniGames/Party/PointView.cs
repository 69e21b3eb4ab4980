namespace Tesmira.MiniGames;

/// <summary>The points of the players on stage, each below the player's avatar.</summary>
public sealed class PointView : Component
{
    [Authored("Place")]
    private readonly List<PointPlace> _places = [];

    /// <param name="effectDelay">If set, gained points are animated after this many seconds.</param>
    /// <param name="isFinal">Shows each player's place, too.</param>
    /// <param name="rivals">The points of those who compete for a place but are shown elsewhere.</param>
    public void ShowPoint(
        IEnumerable<(Person Person, int Point)> points,
        float? effectDelay = null,
        bool isFinal = false,
        params IReadOnlyCollection<int> rivals
    )
    {
        Owner.Active = true;
        var entries = points.ToList();
        int[] all = [.. entries.Select(static entry => entry.Point), .. rivals];
        foreach (var (index, place) in _places.Index())
        {
            place.Owner.Active = index < entries.Count;
            if (place.Owner.Active)
                place.Show(entries[index].Person, entries[index].Point, effectDelay, isFinal ? Finale.PlaceOf(entries[index].Point, all) : 0);
        }
    }

    /// <summary>The match's players who are on stage; before a match, everybody with 0. Who has left can still win, and keeps their place.</summary>
    public void ShowPoint(
        Party party,
        Roster roster,
        IEnumerable<(string? PumloId, int Point)> match,
        float? effectDelay = null,
        bool isFinal = false,
        params IReadOnlyCollection<int> rivals
    )
    {
        var points = match.ToLookup(static player => player.PumloId, static player => player.Point);
        var players = party.OnStage.Where(points.Contains).ToList();
        var absent = points.Where(player => !party.OnStage.Contains(player.Key)).Select(static player => player.First());
        ShowPoint(
            (players.Count > 0 ? players : party.OnStage).Select(id => (roster[id], points[id].FirstOrDefault())),
            effectDelay,
            isFinal,
            [.. absent, .. rivals]
        );
    }

    public void Hide() => Owner.Active = false;
}

public sealed class PointPlace : Component
{
    private const float RiseSeconds = 0.5f;
    private const float RiseHeight = 12;

    [Authored]
    private readonly TextGraphic _points;

    [Authored]
    private readonly TextGraphic _increase;

    private (string Id, int Point) _shown;
    private Vector2 _rest;

    /// <param name="place">0 for none.</param>
    public void Show(Person person, int point, float? effectDelay, int place)
    {
        Owner.Require<PlayerIcon>().Show(person, place);
        if (_shown == (person.PumloId, point))
            return;
        var gain = _shown.Id == person.PumloId ? point - _shown.Point : 0;
        _shown = (person.PumloId, point);
        this.KillTweens();
        _increase.Text = $"+{gain}";
        _increase.Color = _increase.Color with { A = 0 };
        if (effectDelay is not { } delay || gain <= 0)
        {
            _points.Text = $"{point}";
            return;
        }
        _increase.Owner.Rect.Position = _rest - new Vector2(0, RiseHeight);
        new Sequence()
            .Wait(delay)
            .Call(() => _points.Text = $"{point}")
            .Append(_increase.Owner.Rect.MoveTo(_rest, RiseSeconds).With(Ease.OutCirc))
            .Join(_increase.FadeTo(1, RiseSeconds).With(Ease.OutCirc))
            .Wait(RiseSeconds)
            .Append(_increase.FadeTo(0, RiseSeconds).With(Ease.OutCirc))
            .BoundTo(this);
    }

    protected override void OnCreate() => _rest = _increase.Owner.Rect.Position;
}
