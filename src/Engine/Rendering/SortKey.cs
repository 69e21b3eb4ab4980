namespace Engine;

/// <summary>
/// What decides when a pass of an item is drawn, the most important first. Opaque items are sorted by group and mesh, so that equal
/// shaders, materials and meshes follow each other; blended items have 0 for both and are sorted by distance. What the
/// <see cref="StillPicture"/> shows comes before all else.
/// </summary>
internal readonly record struct SortKey(bool Moves, int Queue, int Order, int SolidPass, long Group, int Mesh, float Distance, int Item, int Pass)
    : IComparable<SortKey>
{
    /// <summary>The item's height on the screen in pixels. It plays no part in the order.</summary>
    public float Height { get; init; }

    public int CompareTo(SortKey other)
    {
        if (Moves != other.Moves)
            return Moves.CompareTo(other.Moves);
        if (Queue != other.Queue)
            return Queue.CompareTo(other.Queue);
        if (Order != other.Order)
            return Order.CompareTo(other.Order);
        if (SolidPass != other.SolidPass)
            return SolidPass.CompareTo(other.SolidPass);
        if (Group != other.Group)
            return Group.CompareTo(other.Group);
        if (Mesh != other.Mesh)
            return Mesh.CompareTo(other.Mesh);
        if (Distance != other.Distance)
            return Distance.CompareTo(other.Distance);
        return Item != other.Item ? Item.CompareTo(other.Item) : Pass.CompareTo(other.Pass);
    }
}
