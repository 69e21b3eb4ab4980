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
            Mark();
        }
    }

    [Authored]
    public bool Height
    {
        get;
        set
        {
            field = value;
            Mark();
        }
    }

    internal bool Fits(int axis) => Running && (axis == 0 ? Width : Height);

    internal override void Join() => Mark();

    private void Mark()
    {
        if (Running)
            App.Ui.Layout.Mark(Owner);
    }
}
