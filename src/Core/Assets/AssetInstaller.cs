namespace Tesmira.Core;

/// <summary>Content that comes over the network.</summary>
internal static class AssetInstaller
{
    public static void Install(Container container)
    {
        container.Bind<AssetBundleApi>().Transient();
        container.Bind<AssetRepository>().Transient();
        container.Bind<AssetBundleMemoryUnLoader>().Transient();
        container.Bind<IMyResourceLoader>().To<MyResourceLoader>().Single();
        container.Bind<AssetBundleDownloader>().Single();
    }
}
