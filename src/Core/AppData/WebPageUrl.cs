namespace Tesmira.Core;

/// <summary>Pages that the host opens, equal in every environment.</summary>
public static class WebPageUrl
{
    private const string Site = "https://www.tesmira.example/";
    public const string TokuShou = ConfigurationCdn.TesmiraPublicUrlPrefix + "legal/sct.html";
    public const string ClusterUploadDetail = ConfigurationCdn.TesmiraPublicUrlPrefix + "faq/faq_cluster.html";
    public const string LivePrepareAgeRestricted = Site + "notice/page/age-restricted";
    public const string LiveTopicRequestJp = Site + "notice/page/topic-request-jp";
    public const string LiveTopicRequestOthers = Site + "notice/page/topic-request";

    public static string GetLiveTopicRequestUrl(string region) => region == "JP" ? LiveTopicRequestJp : LiveTopicRequestOthers;
}

public static class ConfigurationCdn
{
    public const string TesmiraPublicUrlPrefix = "https://public.tesmira.example/";
}

public sealed class CommonConfiguration
{
    /// <summary>Where a newer version of the program is to be had.</summary>
    public string StoreUrl => "https://www.tesmira.example/download";
}
