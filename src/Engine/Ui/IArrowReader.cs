namespace Engine;

/// <summary>A component that gives the arrow keys a meaning of its own, so that they don't move the focus.</summary>
public interface IArrowReader
{
    /// <summary>Whether it does so now. False while something covers it.</summary>
    bool ReadsArrows { get; }
}
