/*
 * Answers requests for texts, banners, the pages on how to play, and the announced maintenance.
 * Map binds each address to a handler, which builds its reply from the tables, from the
 * maintenances or, for banners, also from the caller's angler. Banners picks the rows of the
 * requested place and asks IsOffered whether this angler gets them. The handlers only read anglers
 * and don't go through Change.
 */
namespace Tesmira.LocalServers;

/// <summary>What the harbour tells everybody: texts, banners, how to play, and maintenance.</summary>
internal sealed class HarbourRoutes(FishingCalls calls, StoredAnglers anglers, FishingTables tables, Maintenances maintenances) : IFeature
{
    /// <summary>
    /// Place numbers as sent in "display_place". These two have a condition in IsOffered; banners
    /// of other places depend on the debug switch alone.
    /// </summary>
    private const int LargeInHarbour = 2;
    private const int OnMedalScreen = 3;

    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        api.Get("language/text/list", call => new { language_text_list = tables.Texts(call.IsJapanese) });
        api.Get("banner/list", call => Banners(anglers.Read(call.User.Id), call.Number("display_place")));
        // Priorities are negated ids, so page 1 gets -1 and page 2 gets -2: the lower id has the
        // greater number.
        api.Get(
            "how_to_play/list",
            _ => new
            {
                page_num = tables.Pages.Count,
                how_to_play_list = tables.Pages.Select(page => new
                {
                    how_to_play_id = page.Id,
                    image_url = page.Image,
                    text_lang_key = page.TextKey,
                    priority = -page.Id,
                }),
            }
        );
        // OfType drops a null, so the list is empty while nothing is announced and otherwise has
        // one entry.
        api.Get("maintenance/list", _ => new { maintenance_list = new[] { maintenances.Announced }.OfType<Maintenance>().Select(Describe) });
    }

    /// <summary>
    /// IsOffered doesn't look at the banner, so a place shows either all its banners or none. The
    /// times are the season's: start and end in seconds, the rest in milliseconds, so 90 seconds
    /// before the end it is 90000.
    /// </summary>
    private object Banners(Angler angler, int place) =>
        new
        {
            banner_list = tables
                .Banners.Where(banner => banner.Place == place && IsOffered(angler, place))
                .Select(banner => new
                {
                    banner_id = banner.Id,
                    image_url = banner.Image,
                    action = banner.Action,
                    priority = banner.Priority,
                    start_time = angler.SeasonStart.ToUnixTimeSeconds(),
                    end_time = angler.SeasonEnd.ToUnixTimeSeconds(),
                    remain_time_millisec = (long)(angler.SeasonEnd - angler.Now).TotalMilliseconds,
                }),
        };

    /// <summary>Large banners show in the harbour before a day's first trip, and on the medal screen to users who can't pay for a cast.</summary>
    private bool IsOffered(Angler angler, int place) =>
        !angler.Debug.HidesBanners
        && place switch
        {
            LargeInHarbour => !angler.IsNew && !angler.Today.HasFished,
            OnMedalScreen => !angler.CanPay(tables.LeastBet),
            _ => true,
        };

    /// <summary>
    /// The id can be constant because the list has at most one entry.
    /// </summary>
    private static object Describe(Maintenance maintenance) =>
        new
        {
            maintenance_id = 1,
            maintenance_type = maintenance.TypeName,
            text_lang_key = maintenance.TextKey,
            start_time = maintenance.Start.ToUnixTimeSeconds(),
            end_time = maintenance.End.ToUnixTimeSeconds(),
        };
}
