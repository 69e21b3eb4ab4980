namespace Tesmira.Features;

/// <summary>Gifts that share a queue and a limit.</summary>
public class GiftBoxGroup(MGift master)
{
    public MGift Master => master;

    /// <summary>By ascending entity id, so paid gifts come in the server's order and before likes.</summary>
    public List<GiftStatus> Wait { get; } = [];

    /// <summary>On stage, oldest first.</summary>
    public List<GiftController> Now { get; } = [];

    private int _lastNumber;

    public virtual void Enqueue(GiftStatus status) =>
        Wait.Insert(Wait.FindLastIndex(other => other.SyncData.EntityId <= status.SyncData.EntityId) + 1, status);

    public virtual void Add(GiftController gift) => Now.Add(gift);

    /// <summary>A gift that changes stages keeps its number.</summary>
    public int Number(GiftStatus status) => status.Number > 0 ? status.Number : status.Number = ++_lastNumber;
}

/// <summary>The gifts of one kind. If they belong to a group, its lists have them too.</summary>
public sealed class GiftBox(MGift master, ObjectTemplate? loaded, GiftBoxGroup? group) : GiftBoxGroup(master)
{
    public ObjectTemplate? Loaded => loaded;
    public GiftBoxGroup? Group => group;

    /// <summary>The group, or this box without one: its lists count against the limit.</summary>
    public GiftBoxGroup Shared => group ?? this;

    /// <summary>Worn gifts that wait for the owner to choose their wearer, or for that avatar, which may have left the stage.</summary>
    public List<GiftStatus> SetAside { get; } = [];

    public override void Enqueue(GiftStatus status)
    {
        base.Enqueue(status);
        group?.Enqueue(status);
    }

    public override void Add(GiftController gift)
    {
        base.Add(gift);
        group?.Add(gift);
    }

    public GiftStatus Dequeue()
    {
        var status = Wait[0];
        Wait.RemoveAt(0);
        group?.Wait.Remove(status);
        return status;
    }

    public void RemoveAt(int index)
    {
        var gift = Now[index];
        Now.RemoveAt(index);
        group?.Now.RemoveAll(other => ReferenceEquals(other, gift));
    }

    public bool Holds(int entityId) =>
        Now.Exists(gift => gift != null && gift.SyncData.EntityId == entityId)
        || Wait.Concat(SetAside).Any(status => status.SyncData.EntityId == entityId);
}
