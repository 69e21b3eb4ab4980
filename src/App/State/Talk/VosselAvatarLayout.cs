namespace Tesmira.Features;

/// <summary>Gives each member of a talk the lowest free slot.</summary>
public sealed class VosselAvatarLayout
{
    private readonly Dictionary<string, int> _slots = [];

    public int AllocPosition(string pumloId) => _slots[pumloId] = Enumerable.Range(0, _slots.Count + 1).First(slot => !_slots.ContainsValue(slot));

    public void FreePosition(string pumloId) => _slots.Remove(pumloId);
}
