namespace Engine;

/// <summary>What an element asks of the group above it. A negative size stands for that of its content.</summary>
public sealed class LayoutItem : Component
{
    [Authored]
    public float PreferredWidth
    {
        get;
        set => Set(ref field, value);
    } = -1;

    [Authored]
    public float PreferredHeight
    {
        get;
        set => Set(ref field, value);
    } = -1;

    /// <summary>Share of the space that is left over.</summary>
    [Authored]
    public float Grow
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>Stays out of the group.</summary>
    [Authored]
    public bool Ignore
    {
        get;
        set => Set(ref field, value);
    }

    internal override void EnableCore() => InvalidateLayout();

    internal override void DisableCore() => InvalidateLayout();

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        if (Running)
            InvalidateLayout();
    }

    /// <summary>Marks the parent too, even if the element ignores its group from now on: the others must close the gap.</summary>
    private void InvalidateLayout()
    {
        App.Ui.Layout.Invalidate(Owner);
        if (Owner.Parent != null)
            App.Ui.Layout.Invalidate(Owner.Parent);
    }
}
