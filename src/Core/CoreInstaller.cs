namespace Tesmira.Core;

/// <summary>What every feature needs.</summary>
public static class CoreInstaller
{
    public static void Install(Container container)
    {
        InstallHost(container);
        InstallAppData(container);
        InstallNetwork(container);
        DialogInstaller.Install(container);
        AssetInstaller.Install(container);
        ImageInstaller.Install(container);
        container.Bind<ISoundRepository>().To<SoundRepository>().FromNewObject().Single();
    }

    private static void InstallHost(Container container)
    {
        var receiver = RawNativeMessageReceiver.Instance;
        if (receiver == null)
            throw new InvalidOperationException("RawNativeMessageReceiver is null!");
        container.Bind<IRawNativeMessageBroadcaster>().ToInstance(receiver.Broadcaster);
        // Must listen before the router lets the host's early messages through.
        container.Bind<NativeEventInputBroadcaster, IDisposable>().To<NativeEventInputBroadcaster>().Single().Eager();
        container.Bind<NativePluginBroadcaster, IDisposable>().To<NativePluginBroadcaster>().Single();
        container.Bind<IScreenController, IDisposable>().To<ScreenController>().Single();
        container.Bind<EventLogger>().Single();
        container.Bind<EventTracker>().Transient();
        container.Bind<UrlHandler>().Transient();
    }

    private static void InstallAppData(Container container)
    {
        container.Bind<AppLifecycleService>().Single();
        // Eager, since its constructor passes the host's settings to the configuration.
        container.Bind<AppDataHolder, IAppPumloIdHolder>().To<AppDataHolder>().Single().Eager();
        container.BindFactory<AppDataInitializer.Factory>();
        container.Bind<IConfiguration>().To<ConfigurationAdapter>().Single();
        container.Bind<CommonConfiguration>().Transient();
        container.Bind<DebugPerformanceConfig>().Single();
        container.Bind<Preference>().Transient();
        container.Bind<LoadingManager>().Single();
        container.Bind<LightColorService>().Single();
    }

    private static void InstallNetwork(Container container)
    {
        container.Bind<IErrorHandler, ErrorHandler>().To<ErrorHandler>().Single();
        container.Bind<TimeHelper>().Transient();
        container.Bind<Header>().Transient();
        container.Bind<ErrorHintHelper>().Transient();
        container.Bind<IHttpClient>().WithId(HttpClientId.Impl).To<HttpClient>().Transient();
        container.Bind<IHttpClient>().To<HttpClientWithErrorHint>().Transient();
        container.Bind<AppGatewayServer>().Transient();
        container.Bind<WebSocketServiceListService>().Single();
        container.Bind<GoogleCloudStorageServer>().Transient();
        container.Bind<AmazonWebServiceServer>().Transient();
        container.Bind<WebSocketService>().Transient();
    }
}
