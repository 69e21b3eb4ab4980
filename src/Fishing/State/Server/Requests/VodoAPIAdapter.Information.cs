/*
 * Wraps each request for texts, maintenances, banners and instructions in its api object and hands
 * it to RequestWithErrorHandle, which retries, reports a maintenance or gives up. Only the banner
 * request carries a value, the place where the banners are shown.
 */
namespace Tesmira.Fishing;

// What the server tells everybody.
public sealed partial class VodoAPIAdapter
{
    public Task<LanguageTextListResponse> GetLanguageTextList(CancellationToken token) =>
        RequestWithErrorHandle(new LanguageTextListApi { Request = new() }, token);

    public Task<MaintenanceListResponse> GetMaintenanceList(CancellationToken token) =>
        RequestWithErrorHandle(new MaintenanceListApi { Request = new() }, token);

    public Task<BannerListResponse> GetBannerList(BannerDisplayPlace displayPlace, CancellationToken token) =>
        RequestWithErrorHandle(new BannerListApi { Request = new(displayPlace) }, token);

    public Task<HowToPlayListResponse> GetHowToPlayList(CancellationToken token) =>
        RequestWithErrorHandle(new HowToPlayListRequestApi { Request = new() }, token);
}
