namespace Tesmira.Features;

/// <summary>
/// Finds where comments fit over a game in a narrow window: the largest band of a space that covers no face and nothing that the game shows. It
/// follows the game from phase to phase, but moves only where that is worth it.
/// </summary>
public sealed class ChatGameBand
{
    /// <summary>Kept free above and below what the game shows.</summary>
    private const float Margin = 4;

    /// <summary>Another band must be this many times as large to be worth a move.</summary>
    private const float WorthMove = 1.3f;

    /// <summary>Players sway a little, and so do the signs that follow them.</summary>
    private const float Sway = 6;

    /// <summary>The height of a comment. Where not even one fits, the band stays.</summary>
    private const float MinHeight = 30;

    /// <summary>Between two panels of a game, their place is free for a moment. Comments go only where it has been free for longer.</summary>
    private const double SecondsToSettle = 1;

    private List<Rect> _lastSeen = [];
    private Rect _best;
    private double _bestSince;

    /// <summary>In units from the window's lower left corner. Null until a game shows something.</summary>
    public Rect? Band { get; private set; }

    public void Reset()
    {
        _lastSeen = [];
        Band = null;
    }

    /// <summary>Only what was there at the last call, too, counts: the rest is passing by.</summary>
    /// <param name="window">The canvas in which the comments are.</param>
    /// <param name="space">Where comments may be, in units from its lower left corner.</param>
    public void Look(AnchoredRect window, Rect space)
    {
        // The space has become smaller, as at the end of a discussion.
        if (Band is { } old && old.Y < space.Y)
            Reset();
        var seen = GameSigns.Find().Concat(FacesOnScreen.Find()).Select(InWindow).ToList();
        var lasting = seen.FindAll(WasSeen);
        _lastSeen = seen;
        if (lasting.Count == 0)
            return;
        var best = FreeBands(lasting, space).MaxBy(band => band.Width * band.Height * (IsHere(band) ? WorthMove : 1));
        if (!AreClose(best, _best))
        {
            _best = best;
            _bestSince = App.Time.UnscaledNow;
        }
        if (best.Height < MinHeight || (Band is { } now && !IsCovered(now, lasting) && (AreClose(best, now) || !HasSettled())))
            return;
        Band = best;

        Rect InWindow(Rect onScreen)
        {
            var box = window.BoxFromScreen(onScreen);
            return box with { X = box.X - window.Area.X, Y = box.Y - window.Area.Y };
        }
    }

    private static IEnumerable<Rect> FreeBands(List<Rect> taken, Rect space)
    {
        var bottom = space.Y;
        foreach (var one in taken.Where(one => one.X < space.Max.X && one.Max.X > space.X).OrderBy(static one => one.Y))
        {
            yield return space with
            {
                Y = bottom,
                Height = Math.Min(one.Y - Margin, space.Max.Y) - bottom,
            };
            bottom = Math.Max(bottom, one.Max.Y + Margin);
        }
        yield return space with
        {
            Y = bottom,
            Height = space.Max.Y - bottom,
        };
    }

    private bool WasSeen(Rect one)
    {
        foreach (var before in _lastSeen)
            if (AreClose(one, before))
                return true;
        return false;
    }

    private static bool AreClose(Rect one, Rect other) =>
        Vector2.Abs(one.Min - other.Min) is { X: < Sway, Y: < Sway } && Vector2.Abs(one.Max - other.Max) is { X: < Sway, Y: < Sway };

    private static bool IsCovered(Rect band, List<Rect> taken) => taken.Exists(one => one.Overlaps(band));

    private bool HasSettled() => App.Time.UnscaledNow - _bestSince > SecondsToSettle;

    private bool IsHere(Rect band) => Band is { } now && band.Y < now.Max.Y && now.Y < band.Max.Y;
}
