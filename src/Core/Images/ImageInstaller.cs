/*
 * Registers the image services: both caches are single because each instance keeps its own table
 * of running downloads.
 */
namespace Tesmira.Core;

/// <summary>Image downloads with their caches, and user profiles.</summary>
internal static class ImageInstaller
{
    public static void Install(Container container)
    {
        container.Bind<NetworkImageRepository>().Transient();
        container.Bind<CarouselRepository>().Transient();
        container.Bind<NetworkImageCacheService, IDisposable>().To<NetworkImageCacheService>().Single();
        // With two instances, the same URL could be downloaded twice and its file written by both
        // at once.
        container
            .Bind<NetworkImageFileCacheService, IDisposable>()
            .To<NetworkImageFileCacheService>()
            .WithArguments(Path.Combine(AppHost.Current.DataFolder, "texture_cache"))
            .Single();
        container.Bind<StreamerRepository>().Transient();
        container.Bind<ProfileService>().Single();
    }
}
