namespace Tesmira.Features;

/// <summary>Gives each member of a talk the lowest free slot.</summary>
public sealed class VosselAvatarLayout
{
    private readonly Dictionary<string, int> _slots = [];

    public int AllocPosition(string pumloId)
    {
        var free = Enumerable.Range(0, _slots.Count + 1).First(slot => !_slots.ContainsValue(slot));
        _slots[pumloId] = free;
        return free;
    }

    public void FreePosition(string pumloId) => _slots.Remove(pumloId);
}
