/*
 * Marks its element for a new layout when it is enabled or a flag is set while it runs, and tells
 * the layout code through Fits along which axes the content decides the size.
 */
namespace Engine;

/// <summary>Makes the element as large as its content.</summary>
public sealed class SizeToContent : Component
{
    [Authored]
    public bool Width
    {
        get;
        set
        {
            field = value;
            InvalidateLayout();
        }
    }

    [Authored]
    public bool Height
    {
        get;
        set
        {
            field = value;
            InvalidateLayout();
        }
    }

    internal bool Fits(int axis) => Running && (axis == 0 ? Width : Height);

    internal override void EnableCore() => InvalidateLayout();

    private void InvalidateLayout()
    {
        if (Running)
            App.Ui.Layout.Invalidate(Owner);
    }
}
