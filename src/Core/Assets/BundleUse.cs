namespace Tesmira.Core;

/// <summary>One owner's use of an asset. Until released, it counts as a use of the asset's bundle and of all bundles that this depends on.</summary>
internal sealed class BundleUse
{
    private readonly Dictionary<string, int> _uses;
    private readonly IReadOnlyList<string> _bundles;

    public BundleUse(Dictionary<string, int> uses, IReadOnlyList<string> bundles)
    {
        _uses = uses;
        _bundles = bundles;
        foreach (var bundle in bundles)
            uses[bundle] = uses.GetValueOrDefault(bundle) + 1;
    }

    /// <summary>To be called once. Has no effect if all uses were invalidated meanwhile.</summary>
    public void Release()
    {
        foreach (var bundle in _bundles)
            _uses[bundle]--;
    }

    public bool IsPartOf(Dictionary<string, int> uses) => _uses == uses;
}
