namespace Tesmira.Core;

/// <summary>One owner's use of an asset. Until released, it counts as a use of the asset's bundle and of that bundle's dependencies.</summary>
internal sealed class BundleReference
{
    private readonly Dictionary<string, int> _referenceCounts;
    private readonly IReadOnlyList<string> _bundles;

    public BundleReference(Dictionary<string, int> referenceCounts, IReadOnlyList<string> bundles)
    {
        _referenceCounts = referenceCounts;
        _bundles = bundles;
        foreach (var bundle in bundles)
            referenceCounts[bundle] = referenceCounts.GetValueOrDefault(bundle) + 1;
    }

    /// <summary>To be called once. Has no effect if all uses were invalidated meanwhile.</summary>
    public void Release()
    {
        foreach (var bundle in _bundles)
            _referenceCounts[bundle]--;
    }

    public bool IsPartOf(Dictionary<string, int> referenceCounts) => _referenceCounts == referenceCounts;
}
