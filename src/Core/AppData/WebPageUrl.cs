using System.Runtime.CompilerServices;

namespace Tesmira.Core;

/// <summary>Pages that the host opens, equal in every environment.</summary>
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

    /// <summary>Follows the servers that the host runs; they get another address when they are started anew.</summary>
    public static void Follow(AppDataHolder appDataHolder) =>
        appDataHolder.OnUpdated.Prepend(Unit.Default).Subscribe(_ => HostServer.Value.Value = appDataHolder.NativeConfiguration.ServerUrl);
}

public sealed class CommonConfiguration
{
    /// <summary>Where a newer version of the program is to be had.</summary>
    public string StoreUrl => ConfigurationCdn.Site + "notice/page/update.html";
}
