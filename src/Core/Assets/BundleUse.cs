namespace Tesmira.Core;

/// <summary>One owner's use of an asset: it counts for the asset's bundle and for all that this depends on, until released.</summary>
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

    /// <summary>Once. Without effect when the uses were forgotten meanwhile.</summary>
    public void Release()
    {
        foreach (var bundle in _bundles)
            _uses[bundle]--;
    }

    public bool IsPartOf(Dictionary<string, int> uses) => _uses == uses;
}
