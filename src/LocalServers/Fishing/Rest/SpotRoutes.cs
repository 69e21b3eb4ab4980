/*
 * Shows areas and spots with the caller's progress, lists the fish of a spot, and serves the
 * picture book with its notices. The tables say which fish and spots there are, and the angler's
 * book says which fish were caught and seen. Most handlers read the angler, but opening a fish
 * page and confirming a notice go through Change because they set flags. A notice stays in Notices
 * until ConfirmUnlock or ConfirmPrize marks it as confirmed.
 */
namespace Tesmira.LocalServers;

/// <summary>Areas, their spots, and the picture book of their fish.</summary>
internal sealed class SpotRoutes(FishingCalls calls, StoredAnglers anglers, FishingTables tables, MatchRooms rooms, Lives lives) : IFeature
{
    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        api.Get("area/list", call => Areas(anglers.Read(call.User.Id)));
        api.Get("area/location/list", Spots);
        api.Get("location/fish/list", call => FishList(anglers.Read(call.User.Id), tables.Spots.Get(call.Number("location_id"))));
        api.Get("picturebook/location/list", call => Page(anglers.Read(call.User.Id), tables.Spots.Get(call.Number("location_id"))));
        // A GET that goes through Change, since opening the page marks the fish as seen.
        api.Get(
            "picturebook/fish/get",
            call => anglers.Change(call.User.Id, angler => OpenFishPage(angler, tables.Fish.Get(call.Number("fish_id"))))
        );
        api.Get("picturebook/complete/list", call => Notices(anglers.Read(call.User.Id)));
        api.Post<SpotRequest>(
            "picturebook/unlock/location",
            (call, request) => new { success = anglers.Change(call.User.Id, angler => ConfirmUnlock(angler, tables.Spots.Get(request.LocationId))) }
        );
        api.Post<AreaRequest>(
            "picturebook/reward/receive",
            (call, request) => new { success = anglers.Change(call.User.Id, angler => ConfirmPrize(angler, request.AreaId)) }
        );
    }

    /// <summary>
    /// An area is locked until the angler has opened one of its spots, and its unlock level is the
    /// lowest among them: spots at levels 4, 6 and 9 give 4. Min needs at least one spot in each
    /// area.
    /// </summary>
    private object Areas(Angler angler) =>
        new
        {
            area = tables.Areas.Select(area => new
            {
                area_id = area.Id,
                name_lang_key = area.NameKey,
                priority = -area.Id,
                period_type = "DURING",
                catch_fish_num = angler.CountCaught(tables.FishIn(area.Id)),
                total_fish_num = tables.FishIn(area.Id).Count(),
                is_new = angler.HasUnseen(tables.SpotsIn(area.Id).SelectMany(tables.FishFirstAt)) ? 1 : 0,
                locked = !tables.SpotsIn(area.Id).Any(angler.HasOpened),
                unlock_level = tables.SpotsIn(area.Id).Min(spot => spot.Level),
            }),
        };

    /// <summary>Another host's spots are shown only to the guests of that host's live.</summary>
    private object Spots(FishingCall call)
    {
        // Users may list their own spots without a live. For another host, the caller's live must
        // belong to that host and the caller must be on its stage; if the live isn't found, its
        // owner is null, which differs from the host, so the request is refused.
        var host = call.Text("host_user_id");
        if (host != call.User.Id && (lives.Find(call.Live)?.Owner != host || !rooms.IsOnStage(call.Live, host, call.User.Id)))
            throw new RefusedException(ErrorCode.NoLive, "You are no guest of this host.");
        // Location gets both the caller's and the host's progress. For a user's own spots, both
        // come from the same id.
        var angler = anglers.Read(call.User.Id);
        var hostAngler = anglers.Read(host);
        return new
        {
            location = tables.SpotsIn(tables.Areas.Get(call.Number("area_id")).Id).Select(spot => tables.Location(spot, angler, hostAngler)),
        };
    }

    private object FishList(Angler angler, SpotRow spot) =>
        new
        {
            location_phase_fish_list = tables
                .FishAt(spot)
                .Select(fish => new
                {
                    fish_id = fish.Id,
                    rarity = fish.Rarity,
                    fished = angler.Book.ContainsKey(fish.Id),
                }),
        };

    /// <summary>
    /// False sorts before true, so the boss comes last whatever its rarity, and the others go up by
    /// rarity. A fish without an entry counts as not fished and not new: new means caught, but with
    /// its page unopened.
    /// </summary>
    private object Page(Angler angler, SpotRow spot) =>
        new
        {
            area_location_id = tables.IndexInArea(spot),
            location_fish = from fish in tables.FishAt(spot)
            let entry = angler.Book.GetValueOrDefault(fish.Id)
            orderby fish.Id == spot.Boss, fish.Rarity
            select new
            {
                fish_id = fish.Id,
                name_lang_key = fish.NameKey,
                location_id = spot.Id,
                rarity = fish.Rarity,
                fished = entry is null ? 0 : 1,
                is_new = entry is { IsSeen: false } ? 1 : 0,
                caught_fish_num = entry?.Count ?? 0,
            },
        };

    /// <summary>A fish is new until its page has been opened.</summary>
    private static object OpenFishPage(Angler angler, FishRow fish)
    {
        // For a fish not caught yet, the new entry just fills the reply and isn't put into the
        // book. It must stay out, because having a key in the book is what counts as caught.
        var entry = angler.Book.GetValueOrDefault(fish.Id) ?? new();
        entry.IsSeen = true;
        return new
        {
            fish_id = fish.Id,
            fish_num = entry.Count,
            name_lang_key = fish.NameKey,
            flavor_text_lang_key = fish.TextKey,
            rarity = fish.Rarity,
            max_size = entry.Size,
            max_weight = entry.Weight,
            max_medal_num = entry.Medals,
            odds_medal = fish.Medals,
            registered_date = entry.FirstCaught,
        };
    }

    /// <summary>
    /// Spots of level 1 get no notice. For areas, a missing key means that the book isn't complete,
    /// false that the prize was given but not confirmed, and true that it was confirmed; just the
    /// middle case is listed.
    /// </summary>
    private object Notices(Angler angler) =>
        new
        {
            location_list = tables
                .Spots.Where(spot => spot.Level > 1 && angler.HasOpened(spot) && !angler.At(spot).IsUnlockConfirmed)
                .Select(spot => tables.Location(spot, angler, angler)),
            item_list = tables
                .Areas.Where(area => angler.CompletedAreas.TryGetValue(area.Id, out var isConfirmed) && !isConfirmed)
                .Select(area => area.PrizeReply()),
        };

    /// <summary>
    /// Storing isOpen rather than true keeps a locked spot unconfirmed, so its notice still appears
    /// once the spot opens.
    /// </summary>
    private static bool ConfirmUnlock(Angler angler, SpotRow spot)
    {
        var isOpen = angler.HasOpened(spot);
        angler.At(spot).IsUnlockConfirmed = isOpen;
        return isOpen;
    }

    /// <summary>Only confirms the notice: the prize was given with the last fish.</summary>
    private static bool ConfirmPrize(Angler angler, int area)
    {
        // Succeeds once per area. An incomplete area and a repeated request both return false and
        // change nothing.
        if (!angler.CompletedAreas.TryGetValue(area, out var isConfirmed) || isConfirmed)
            return false;
        angler.CompletedAreas[area] = true;
        return true;
    }

    private sealed record SpotRequest(int LocationId);

    private sealed record AreaRequest(int AreaId);
}
