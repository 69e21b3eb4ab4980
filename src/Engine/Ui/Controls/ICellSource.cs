namespace Engine;

/// <summary>Says what a <see cref="CellList"/> shows.</summary>
public interface ICellSource
{
    int Count { get; }
    float SizeOf(int index);
    Component CellFor(int index, CellList list);
}
