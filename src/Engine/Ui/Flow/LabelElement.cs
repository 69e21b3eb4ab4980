namespace Engine;

/// <summary>An element that shows text.</summary>
public partial class LabelElement : Element
{
    [Authored]
    public string Text
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Redraw();
            Reflow();
        }
    } = "";

    /// <summary>Reads the tags of <see cref="RichText"/>; otherwise every character shows as it stands.</summary>
    [Authored]
    public bool Tags
    {
        get;
        set
        {
            field = value;
            Redraw();
            Reflow();
        }
    }

    internal override Vector2? MeasureContent(Vector2 inner) => LayoutIn(inner.X).BoxSize;
}
