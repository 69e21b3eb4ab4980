namespace Engine;

/// <summary>A scrolling list that only makes the cells on show and uses them again. It sits beside a scroll view.</summary>
public sealed class CellList : Component
{
    public ICellSource? Source { get; set; }

    /// <summary>Free space before the first and after the last cell.</summary>
    public Vector2 Padding
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The object that holds the cells; it may be moved below another.</summary>
    public SceneObject Rows => throw null!;

    /// <summary>Indices of the first and the last cell on show; -1 when there is none.</summary>
    public (int First, int Last) Visible => throw null!;

    /// <summary>Emits each newly made cell, never a used one.</summary>
    public Observable<Component> Made => throw null!;

    /// <summary>A used cell of the template, or a new copy of it.</summary>
    public T Take<T>(T template)
        where T : Component => throw null!;

    /// <summary>Asks the source for everything again and stands at this fraction from the top.</summary>
    public void Reload(float fraction = 0) => throw null!;

    /// <summary>Stands at the cell without a motion.</summary>
    public void JumpTo(int index) => throw null!;
}

/// <summary>Says what a <see cref="CellList"/> shows.</summary>
public interface ICellSource
{
    int Count { get; }
    float SizeOf(int index);
    Component CellFor(int index, CellList list);
}
