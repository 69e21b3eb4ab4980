/*
 * Holds the blocks of the world in one observable dictionary with the cell as key, so that a cell
 * has at most one block. Whoever shows the blocks listens to the dictionary's events and need not
 * know who wrote. ToBytes and Replace carry the whole set as JSON, by way of the private records.
 */
namespace Tesmira.Worlds.TolvaneSample1;

/// <summary>A cell of the grid.</summary>
public readonly record struct BlockPosition(int X, int Y, int Z)
{
    public Vector3 ToVector3() => new(X, Y, Z);
}

/// <param name="Type">Picks the colour.</param>
public readonly record struct Block(BlockPosition Position, int Type, string Value);

/// <summary>All blocks, by their cells.</summary>
public sealed class BlockStorage : IWorldPersistentMessage
{
    private readonly ObservableWorldDictionary<BlockPosition, Block> _blocks = [];

    public Observable<Block> OnBlockAdded => _blocks.OnAdded;
    public Observable<Block> OnBlockRemoved => _blocks.OnRemoved;
    public Observable<Block> OnBlockChanged => _blocks.OnChanged.Select(static change => change.New);
    public Observable<Unit> OnUpdated => _blocks.OnUpdated;

    public IEnumerable<Block> EnumerateAllBlocks() => _blocks.Values;

    public bool ContainsBlock(BlockPosition position) => _blocks.ContainsKey(position);

    public bool TryGetBlock(BlockPosition position, out Block block) => _blocks.TryGetValue(position, out block);

    public void SetBlock(Block block) => _blocks[block.Position] = block;

    /// <summary>
    /// Never overwrites: a taken cell gives false before anything is written, where SetBlock would
    /// replace the block.
    /// </summary>
    public bool TryAddBlock(Block block) => !ContainsBlock(block.Position) && _blocks.Replace(block.Position, block).Added.Count > 0;

    public bool RemoveBlock(BlockPosition position) => _blocks.Remove(position);

    public byte[] ToBytes() =>
        WorldWire.ToJson(new Stored([.. _blocks.Values.Select(static block => new StoredBlock(block.Position, block.Type, block.Value))]));

    public void Replace(byte[] bytes) =>
        _blocks.Replace(WorldWire.FromJson<Stored>(bytes).X.Select(static block => (block.P, new Block(block.P, block.T, block.V))));

    private sealed record Stored(StoredBlock[] X);

    /// <summary>
    /// ToBytes writes this shape and Replace reads it, so the two must change together.
    /// </summary>
    private sealed record StoredBlock(BlockPosition P, int T, string V);
}
