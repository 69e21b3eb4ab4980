using System.Runtime.CompilerServices;

namespace Tesmira.Core;

/// <summary>Pages that the host opens, the same in every environment.</summary>
public static class WebPageUrl
{
    public static string TokuShou => ConfigurationCdn.TesmiraPublicUrlPrefix + "legal/sct.html";
    public static string ClusterUploadDetail => ConfigurationCdn.TesmiraPublicUrlPrefix + "faq/faq_cluster.html";
    public static string LivePrepareAgeRestricted => Notice("age-restricted");
    public static string LiveTopicRequestJp => Notice("topic-request-jp");
    public static string LiveTopicRequestOthers => Notice("topic-request");

    public static string GetLiveTopicRequestUrl(string region) => region == "JP" ? LiveTopicRequestJp : LiveTopicRequestOthers;

    private static string Notice(string page) => $"{ConfigurationCdn.Site}notice/page/{page}.html";
}

/// <summary>Where the public files of production lie; every environment uses these.</summary>
public static class ConfigurationCdn
{
    internal const string ProductionServer = "https://www.tesmira.example/";

    private static readonly AppLocal<StrongBox<string>> HostServer = new(() => new StrongBox<string>(""));

    public static string TesmiraPublicUrlPrefix => Site + "origin/";

    internal static string Site => HostServer.Value.Value is { Length: > 0 } server ? server : ProductionServer;

    /// <summary>Keeps the address current: the servers that the host runs get another one when they are restarted.</summary>
    public static void Follow(AppDataHolder appDataHolder) =>
        appDataHolder.OnUpdated.Prepend(Unit.Default).Subscribe(_ => HostServer.Value.Value = appDataHolder.NativeConfiguration.ServerUrl);
}

public sealed class CommonConfiguration
{
    /// <summary>Where to get a newer version of the program.</summary>
    public string StoreUrl => ConfigurationCdn.Site + "notice/page/update.html";
}
