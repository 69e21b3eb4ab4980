namespace Engine;

/// <summary>Finds the bundles of a list by their names and by the assets in them.</summary>
internal sealed class BundleCatalogue
{
    private readonly Dictionary<string, BundleInfo> _byName = [];
    private readonly Dictionary<string, BundleInfo> _byAsset = [];

    public BundleCatalogue(BundleList list)
    {
        List = list;
        foreach (var bundle in list.Bundles)
        {
            _byName[bundle.Name] = bundle;
            foreach (var asset in bundle.Assets)
                _byAsset[asset] = bundle;
        }
    }

    public BundleList List { get; }

    /// <summary>The bundle that holds the asset, or null.</summary>
    public BundleInfo? Of(string assetPath) => _byAsset.GetValueOrDefault(assetPath);

    public BundleInfo Named(string name) =>
        _byName.GetValueOrDefault(name)
        ?? throw new AssetLoadException(name, AssetLoadError.NoAssetBundleFoundInList, $"The list has no bundle '{name}'.");

    /// <summary>A bundle that this one needs, itself or through others, but that the list does not have; else null.</summary>
    public string? MissingDependencyOf(BundleInfo bundle) =>
        WithDependencies(bundle).SelectMany(needed => needed.DependsOn).FirstOrDefault(name => !_byName.ContainsKey(name));

    /// <summary>The bundles and all that they depend on, each after its own dependencies. Circular dependencies are followed only once.</summary>
    public IReadOnlyList<BundleInfo> WithDependencies(params IEnumerable<BundleInfo> bundles)
    {
        var found = new HashSet<BundleInfo>(ReferenceEqualityComparer.Instance);
        var ordered = new List<BundleInfo>();
        foreach (var bundle in bundles)
            Add(bundle);
        return ordered;

        void Add(BundleInfo bundle)
        {
            if (!found.Add(bundle))
                return;
            foreach (var name in bundle.DependsOn)
                if (_byName.TryGetValue(name, out var needed))
                    Add(needed);
            ordered.Add(bundle);
        }
    }
}
