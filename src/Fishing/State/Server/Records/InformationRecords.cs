/*
 * Holds the replies for help pages, language texts, banners and maintenance notices. Each reply
 * wraps one collection, which is nullable and so must be checked before it is walked.
 */
namespace Tesmira.Fishing;

public sealed class HowToPlayListResponse : IResponse
{
    public int PageNum { get; set; }
    public List<HowToPlay>? HowToPlayList { get; set; }
}

public sealed class HowToPlay
{
    public int HowToPlayId { get; set; }

    /// <summary>A file name on the image server.</summary>
    public string? ImageUrl { get; set; }
    public string? TextLangKey { get; set; }
    public int Priority { get; set; }
}

public sealed class LanguageTextListResponse : IResponse
{
    /// <summary>
    /// Maps a text key to its text, so a key occurs once and a lookup has to handle one that is
    /// missing.
    /// </summary>
    public Dictionary<string, string>? LanguageTextList { get; set; }
}

public sealed class BannerListResponse : IResponse
{
    public List<BannerList>? BannerList { get; set; }
}

public sealed class MaintenanceListResponse : IResponse
{
    public List<Maintenance>? MaintenanceList { get; set; }

    /// <summary>
    /// Nested, so code outside must write MaintenanceListResponse.Maintenance.
    /// </summary>
    public sealed class Maintenance
    {
        public int MaintenanceId { get; set; }
        public string? MaintenanceType { get; set; }
        public string? TextLangKey { get; set; }
        public int UseWhiteUser { get; set; }
        public long StartTime { get; set; }
        public long EndTime { get; set; }
    }
}
