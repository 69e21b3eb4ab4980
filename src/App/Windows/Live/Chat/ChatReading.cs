namespace Tesmira.Features;

/// <summary>
/// Scrolls the chat to what the user reads: its end, where new lines push the others up; older lines, which then don't move; or a long comment that
/// they have tapped to read all of it.
/// </summary>
public sealed class ChatReading(ScrollElement list, Element filler, ChatPlace place)
{
    /// <summary>The speed of scrolling to the end: the fraction of the distance that would be left after a second.</summary>
    private const float RemainingAfterSecond = 1e-7f;

    /// <summary>The list counts as scrolled to its end when less than this is left.</summary>
    private const float EndTolerance = 0.5f;

    /// <summary>Enough for the longest comment. Whoever forgets to close it would miss all later ones.</summary>
    private const float SecondsToRead = 30;

    private double _openedAt;

    /// <summary>What the offset has to lose, so that the lines in view stay where they are.</summary>
    private float _lostHeight;

    public ChatCell? Latest { get; set; }

    /// <summary>The long comment of which the user reads all.</summary>
    public ChatCell? Opened { get; private set; }

    /// <summary>Whether a finger is on the list. Then nothing else scrolls it.</summary>
    public bool IsHeld { get; set; }

    /// <summary>Whether the list scrolls to each new line. Otherwise the user has scrolled to older ones.</summary>
    public bool FollowsLatest { get; private set; } = true;

    public bool IsAtEnd => Latest == null || DistanceToEnd <= Latest.Height;

    /// <summary>In a narrow window, the list stands still at the opened comment.</summary>
    public bool ShowsOnlyOpened => Opened != null && !place.IsBesideScene;

    public float LinesHeight => list.Content.Place.Height - filler.Place.Height;

    private float DistanceToEnd => list.Range.Y - list.Offset.Y;
    private float VisibleHeight => list.Owner.Rect.Area.Height;

    public void GoToEnd() => FollowsLatest |= !IsHeld;

    /// <summary>To be called before the list changes: whoever reads the latest line goes on with the next.</summary>
    public void StayAtEnd() => FollowsLatest |= !IsHeld && IsAtEnd;

    /// <summary>Call it when the user scrolls to older lines.</summary>
    public void ReadBack() => FollowsLatest = false;

    /// <param name="cell">Null closes the one that is open.</param>
    public void Open(ChatCell? cell)
    {
        if (cell == Opened)
            return;
        if (Opened != null)
        {
            Opened.SetIsOpened(false);
            Opened.Owner.Require<BackKeyTarget>().Destroy();
        }
        Opened = cell;
        _openedAt = App.Time.Now;
        if (cell == null)
            return;
        cell.SetIsOpened(true);
        var backKey = cell.Owner.Add<BackKeyTarget>();
        // Not once it is hidden or scrolled away: the key would seem to do nothing.
        backKey.IsReady = cell.Owner.IsInReach;
        backKey.IsOfPlace = true;
        backKey.Presses.Subscribe(_ => Open(null)).AddTo(cell);
        App.Ui.LayoutNow();
        if (ShowsOnlyOpened)
            list.Offset = new Vector2(0, cell.Top);
    }

    /// <summary>To be called before a line is removed. Those below it stay where they are.</summary>
    public void Forget(ChatCell cell)
    {
        _lostHeight += cell.Height;
        if (cell == Opened)
            Open(null);
    }

    /// <summary>To be called when the list's upper edge has moved. Older lines that the user reads stay where they are.</summary>
    public void Grow(float height)
    {
        if (!FollowsLatest)
            _lostHeight += height;
    }

    public void Scroll()
    {
        // If the pressed line was removed, its release event never came.
        IsHeld &= App.Input.Touches.Count > 0;
        if (_lostHeight != 0)
            list.Offset -= new Vector2(0, _lostHeight);
        _lostHeight = 0;
        var hidesLater = ShowsOnlyOpened && list.Content.Place.Height > Opened!.Bottom + EndTolerance;
        if (hidesLater && !IsHeld && App.Time.Now - _openedAt > SecondsToRead)
            Open(null);
        if (ShowsOnlyOpened)
            StayAtOpened();
        else if (FollowsLatest && !IsHeld)
            Follow();
    }

    /// <summary>The part of it that doesn't fit can be scrolled. It stays in place when others come or go.</summary>
    private void StayAtOpened()
    {
        var end = Opened!.Bottom - VisibleHeight;
        list.Offset = new Vector2(0, Math.Clamp(list.Offset.Y, Math.Min(Opened.Top, end), end));
    }

    /// <summary>Scrolls smoothly to the end. Once there, the filler above the first lines can shrink unnoticed.</summary>
    private void Follow()
    {
        App.Ui.LayoutNow();
        if (DistanceToEnd > EndTolerance)
        {
            list.Offset += new Vector2(0, DistanceToEnd * (1 - MathF.Pow(RemainingAfterSecond, App.Time.UnscaledDelta)));
            return;
        }
        filler.Style.Height = Math.Max(0, VisibleHeight - LinesHeight);
        if (DistanceToEnd != 0)
            list.Offset = list.Range;
    }
}
