namespace Engine;

// Computes the style: defaults and inherited values first, then the style sheets, then what code has set.
public partial class Element
{
    private Style _resolved = Style.CreateDefault();
    private bool _styled;

    /// <summary>All values as they apply now, lengths in canvas units.</summary>
    public Style Resolved
    {
        get
        {
            if (!_styled)
                Resolve();
            return _resolved;
        }
    }

    /// <summary>The nearest element above, whatever stands between.</summary>
    internal Element? ParentElement => Owner.Parent is var parent && parent != null ? parent.GetAbove<Element>() : null;

    /// <summary>The sides and sizes that the style requests; <see cref="Resolved"/> has those that the layout computed.</summary>
    internal Lengths Requested { get; private set; }

    /// <summary>Whether it takes part in the layout, with everything below it.</summary>
    public bool IsDisplayed => Resolved.Displayed == true;

    /// <summary>Discards the resolved style, which is computed again when it is next read.</summary>
    internal void Restyle(bool below)
    {
        _styled = false;
        Redraw();
        if (below && HasOwner)
            foreach (var element in Owner.GetAllBelow<Element>(inactiveToo: true))
                if (element != this)
                    element.Restyle(below: false);
        Reflow();
    }

    private void Resolve()
    {
        _styled = true;
        var style = Style.CreateDefault();
        if (ParentElement is { } above)
            style.Inherit(above.Resolved);
        ApplySheets(this, style);
        foreach (var member in StyleMember.ByName.Values)
            member.Copy(Style, style);
        Requested = new(
            style.Left ?? Length.Auto,
            style.Top ?? Length.Auto,
            style.Right ?? Length.Auto,
            style.Bottom ?? Length.Auto,
            style.Width ?? Length.Auto,
            style.Height ?? Length.Auto
        );
        _resolved = style;
        ResolveLengths();
    }

    /// <summary>Applies the sheets of the outermost element first, so that nearer ones override them.</summary>
    private void ApplySheets(Element to, Style style)
    {
        ParentElement?.ApplySheets(to, style);
        foreach (var sheet in Sheets)
            sheet.Apply(to, style);
    }

    private void ResolveLengths()
    {
        _resolved.Left = Place.X;
        _resolved.Top = Place.Y;
        _resolved.Width = Place.Width;
        _resolved.Height = Place.Height;
    }

    internal readonly record struct Lengths(Length Left, Length Top, Length Right, Length Bottom, Length Width, Length Height)
    {
        public Length Size(int axis) => axis == 0 ? Width : Height;

        public Length Near(int axis) => axis == 0 ? Left : Top;

        public Length Far(int axis) => axis == 0 ? Right : Bottom;
    }
}
