namespace Tesmira.DevTools;

/// <summary>The developers' tools. Only the frame statistics run for everybody; everything else is created on first use.</summary>
public static class DevToolsInstaller
{
    /// <param name="isDebug">Whether a settings file may steer HTTP calls.</param>
    public static void Install(Container container, bool isDebug)
    {
        container.Bind<PerformanceMetricsService, ITick>().To<PerformanceMetricsService>().Single();
        container.Bind<FpsCalculator>().Transient();
        container.Bind<DebugScreenshotService>().Single();
        container.Bind<AvatarPrintTextureDebugService>().Single();
        if (!isDebug)
            return;
        container.Bind<DebugHttpClientConfigFile>().Single();
        container.Bind<Core.HttpClient>().Transient();
        container.Unbind<IHttpClient>(HttpClientId.Impl);
        container.Bind<IHttpClient>().WithId(HttpClientId.Impl).To<DebugHttpClient>().Transient();
    }
}
