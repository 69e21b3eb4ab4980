namespace Engine;

/// <summary>The rows or columns in one element. Measuring and placing run the same code, so that they can't differ.</summary>
internal readonly struct FlowLines
{
    /// <summary>Keeps a line from wrapping when only rounding makes it too long.</summary>
    private const float Tolerance = 0.01f;

    private readonly bool _scrolls;

    /// <summary>Whether the inner width is the element's final one, and not just the maximum that it can get.</summary>
    private readonly bool _settled;
    private readonly Style _style;
    private readonly List<Element> _parts;
    private readonly Vector2 _inner;
    private readonly Vector2 _outer;
    private readonly int _main;

    private FlowLines(Element element, Vector2 inner, Vector2 outer, bool settled)
    {
        _settled = settled;
        _scrolls = element is ScrollElement;
        _style = element.Resolved;
        _parts = element.PartsOf(floating: false);
        _inner = inner;
        _outer = outer;
        _main = _style.Row == true ? 0 : 1;
    }

    private int Cross => 1 - _main;

    public static Vector2 Measure(Element element, Vector2 inner, bool settled) => new FlowLines(element, inner, default, settled).Run(place: false);

    public static void Place(Element element, Vector2 inner, Vector2 outer) => new FlowLines(element, inner, outer, settled: true).Run(place: true);

    private Vector2 Run(bool place)
    {
        var length = 0f;
        var thickness = 0f;
        var start = 0;
        while (start < _parts.Count)
        {
            var line = CollectLine(start);
            // A single line has all the room; of several, each is as thick as its thickest part.
            var whole = _style.Wrap != true && float.IsFinite(_inner[Cross]) ? _inner[Cross] : line.Thickness;
            if (place)
                Place(line, thickness, whole);
            length = Math.Max(length, line.Length);
            thickness += line.Thickness;
            start = line.End;
        }
        return _main == 0 ? new(length, thickness) : new(thickness, length);
    }

    /// <summary>Takes as many parts as fit, and finds out what is left over or missing.</summary>
    private Line CollectLine(int start)
    {
        var line = new Line { Start = start, End = start };
        for (; line.End < _parts.Count; line.End++)
        {
            var part = _parts[line.End];
            var size = Wanted(part) + MarginOf(part)[_main];
            if (_style.Wrap == true && line.End > start && line.Length + size > _inner[_main] + Tolerance)
                break;
            line.Length += size;
            line.Grow += part.Resolved.Grow ?? 0;
        }
        line.Spare = float.IsFinite(_inner[_main]) ? _inner[_main] - line.Length : 0;
        line.MaxSize = line.Spare < 0 ? FindMaxSize(line) : float.PositiveInfinity;
        for (var i = start; i < line.End; i++)
            line.Thickness = Math.Max(
                line.Thickness,
                Thickness(_parts[i], line.SizeOf(_parts[i], Wanted(_parts[i]), CanShrink(_parts[i]))) + MarginOf(_parts[i])[Cross]
            );
        return line;
    }

    /// <summary>
    /// The size to which the largest parts shrink until all fit. Smaller ones keep theirs, so that a name isn't cut for the long text beside it.
    /// </summary>
    private float FindMaxSize(in Line line)
    {
        var share = 0f;
        while (true)
        {
            var room = line.Spare;
            var larger = 0;
            for (var i = line.Start; i < line.End; i++)
            {
                if (!CanShrink(_parts[i]))
                    continue;
                var wanted = Wanted(_parts[i]);
                room += wanted > share ? wanted : 0;
                larger += wanted > share ? 1 : 0;
            }
            if (larger == 0 || room / larger <= share + Tolerance)
                return share;
            share = room / larger;
        }
    }

    private void Place(in Line line, float from, float thickness)
    {
        var free = line.Grow > 0 ? 0 : Math.Max(0, line.Spare);
        var (at, gap) = _style.Along switch
        {
            FlowAlign.Center => (free / 2, 0f),
            FlowAlign.End => (free, 0f),
            FlowAlign.Between => (0f, line.End - line.Start > 1 ? free / (line.End - line.Start - 1) : 0),
            _ => (0f, 0f),
        };
        var padding = _style.Padding!.Value;
        for (var i = line.Start; i < line.End; i++)
        {
            var part = _parts[i];
            var size = Vector2.Zero;
            var corner = Vector2.Zero;
            var margin = part.Resolved.Margin!.Value;
            size[_main] = line.SizeOf(part, Wanted(part), CanShrink(part));
            size[Cross] = IsStretched(part) ? thickness - margin.SumOfSides()[Cross] : Thickness(part, size[_main]);
            var room = thickness - size[Cross] - margin.SumOfSides()[Cross];
            corner[_main] = padding[_main] + at + margin[_main];
            corner[Cross] =
                padding[Cross]
                + from
                + margin[Cross]
                + room
                    * (
                        _style.Across == FlowAlign.Center ? 0.5f
                        : _style.Across == FlowAlign.End ? 1
                        : 0
                    );
            FlowLayout.PlaceInFlow(part, corner, size, _outer);
            at += size[_main] + margin.SumOfSides()[_main] + gap;
        }
    }

    /// <summary>The size along the line before free space is distributed. In a column, the width comes first and decides the height.</summary>
    private float Wanted(Element part) => _main == 0 ? FlowLayout.Measure(part, _inner).X : FlowLayout.Measure(part, _inner, WidthInColumn(part)).Y;

    private float Thickness(Element part, float along) =>
        _main == 0 ? FlowLayout.Measure(part, _inner, along).Y : WidthInColumn(part) ?? FlowLayout.Measure(part, _inner).X;

    private float? WidthInColumn(Element part) =>
        _settled && IsStretched(part) && _style.Wrap != true ? Math.Max(0, _inner.X - MarginOf(part).X) : null;

    private bool IsStretched(Element part) => _style.Across == FlowAlign.Stretch && part.Requested.Size(Cross).Unit == LengthUnit.Auto;

    /// <summary>Without enough room, parts without a size of their own shrink: in a row all, in a column those that scroll or grow.</summary>
    private bool CanShrink(Element part) =>
        !_scrolls && part.Requested.Size(_main).Unit == LengthUnit.Auto && (_main == 0 || part is ScrollElement || part.Resolved.Grow > 0);

    private static Vector2 MarginOf(Element part) => part.Resolved.Margin!.Value.SumOfSides();

    private struct Line
    {
        public int Start;
        public int End;
        public float Length;
        public float Thickness;
        public float Grow;

        public float Spare;

        /// <summary>The size that parts which can shrink don't exceed.</summary>
        public float MaxSize;

        public readonly float SizeOf(Element part, float wanted, bool canShrink)
        {
            if (Spare >= 0)
                return wanted + (Grow > 0 ? Spare * (part.Resolved.Grow ?? 0) / Grow : 0);
            return canShrink ? Math.Min(wanted, MaxSize) : wanted;
        }
    }
}
