/*
 * Declares the read-only calls for texts, maintenance, banners and instructions, each a GET
 * request paired with its API class. Texts and banners have sample replies for mock mode; the
 * other two use FishingApi's empty success.
 */
namespace Tesmira.Fishing;

public sealed record LanguageTextListRequest() : GetRequest("language/text/list");

public sealed class LanguageTextListApi : FishingApi<LanguageTextListRequest, LanguageTextListResponse>
{
    /// <summary>
    /// Replaces the base mock entirely, so the base's step that sets Success doesn't run here.
    /// </summary>
    public override LanguageTextListResponse GetMockResponse() =>
        new()
        {
            LanguageTextList = new() { ["fish_name_1"] = "あじ", ["fish_name_2"] = "さんま" },
        };
}

public sealed record MaintenanceListRequest() : GetRequest("maintenance/list");

public sealed class MaintenanceListApi : FishingApi<MaintenanceListRequest, MaintenanceListResponse>;

public sealed record BannerListRequest(BannerDisplayPlace DisplayPlace) : GetRequest("banner/list");

public sealed class BannerListApi : FishingApi<BannerListRequest, BannerListResponse>
{
    public override BannerListResponse GetMockResponse() => Samples.Banners();
}

public sealed record HowToPlayListRequest() : GetRequest("how_to_play/list");

public sealed class HowToPlayListRequestApi : FishingApi<HowToPlayListRequest, HowToPlayListResponse>;

public enum BannerDisplayPlace
{
    /// <summary>
    /// Zero, and so the value of an unset place.
    /// </summary>
    None,
    MarinaSmall,
    MarinaLarge,
    OpenMedalChargeView,
}
