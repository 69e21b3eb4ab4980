/*
 * Maps debug calls and named commands that put an angler into a wanted state, such as a level, a
 * clock offset or a filled fish book. Most of them hand an action to Change, which runs it inside
 * anglers.Change and answers with success. A RefusedException from an action in a REST call passes
 * up to FishingCalls, which writes the error. The gauge and the full reset also work on match
 * rooms. The commands take their user as an argument instead of from a session.
 */
namespace Tesmira.LocalServers;

/// <summary>Calls for developers. Only sessions started with --debug can make them, and they change nobody but the caller.</summary>
internal sealed class FishingDebugRoutes(FishingCalls calls, StoredAnglers anglers, FishingTables tables, MatchRooms rooms, TimeProvider clock)
    : IFeature
{
    /// <summary>
    /// The highest number that Checked accepts for invitations, experience and status points.
    /// </summary>
    private const int MaxGrant = 1_000_000;
    private const int AlwaysLand = 1;
    private const int AlwaysMiss = 2;

    public void Map(Routes routes)
    {
        var api = calls.On(routes, isDebugOnly: true);
        api.Get("debug/alpha1/init", ResetAngler);
        api.Post<NewTime>("debug/time", Time);
        // The conditions run in order and stop at the first that fails: the room must exist for
        // the caller's live and match, the caller must be its host, and the match must accept the
        // value. Each failure answers success false, not an error.
        api.Post<Gauge>(
            "debug/boss_gauge_progress",
            (call, gauge) =>
                new
                {
                    success = rooms.Find(call.Live, gauge.MatchId) is { } room
                        && room.Host == call.User.Id
                        && room.Use(match => match.TrySetGauge(gauge.BossGaugeProgress)),
                }
        );
        // Uses the angler's own time, the one that debug/time reports, not the server's clock.
        Map<Nothing>("debug/full_generator", (angler, _) => angler.BankFullAt = angler.Now);
        // LandsFish has three states: true forces a catch, false forces a miss, and null lifts the
        // override. Mode 1 with ClearFlag 0 gives true and mode 2 gives false, while any other
        // mode or a ClearFlag other than 0 gives null.
        Map<Outcome>(
            "debug/user_fishing",
            (angler, request) =>
                angler.Debug.LandsFish = request is { ClearFlag: 0, FishingSuccessMode: AlwaysLand or AlwaysMiss }
                    ? request.FishingSuccessMode == AlwaysLand
                    : null
        );
        // An unknown action throws before the assignment, so the setting keeps its value.
        Map<Command>(
            "debug/banner",
            (angler, request) =>
                angler.Debug.HidesBanners = request.Action switch
                {
                    "hide" => true,
                    "reset" => false,
                    _ => throw Unknown(request.Action),
                }
        );
        // The Clear methods are passed uncalled, so that Reset can check the action before it runs
        // them. Purchases are counted per day and per season, and both are emptied.
        Map<Command>("debug/shop", (angler, request) => Reset(request, angler.Today.SalePurchases.Clear, angler.Season.SalePurchases.Clear));
        Map<Command>("debug/collab_bonus", (angler, request) => Reset(request, angler.Today.CollabHosts.Clear));
        // The type argument picks the Update overload, here and in the next call.
        Map<InvitationUpdate>("debug/invitation", Update);
        Map<UserUpdate>("debug/user_update", Update);
        Map<Grant>("grant/medal", (angler, grant) => Give(angler, Reward.Medal, 1, grant.Amount));
        Map<Grant>("grant/item", (angler, grant) => Give(angler, Reward.Item, grant.ItemId, grant.Amount));
        Map<Grant>("grant/ship_skin", (angler, grant) => Give(angler, Reward.Boat, grant.ShipSkinId, 1));
        routes.Commands.Add("angler-level", (User user, int level) => Change(user, angler => SetLevel(angler, level, isJustBefore: false)));
        routes.Commands.Add("angler-nears", (User user, int level) => Change(user, angler => SetLevel(angler, level, isJustBefore: true)));
        routes.Commands.Add("angler-boat", (User user, int boat) => Change(user, angler => Give(angler, Reward.Boat, boat, 1)));
        // False forces a miss here. Only debug/user_fishing can set the override back to null.
        routes.Commands.Add("fish-land", (User user, bool always) => Change(user, angler => angler.Debug.LandsFish = always));

        // For calls whose reply is nothing but success. Those with a reply of their own are mapped
        // on api directly.
        void Map<T>(string path, Action<Angler, T> change) =>
            api.Post<T>(path, (call, request) => Change(call.User, angler => change(angler, request)));
    }

    private object Change(User user, Action<Angler> change) =>
        anglers.Change(
            user.Id,
            angler =>
            {
                change(angler);
                return new { success = true };
            }
        );

    private object ResetAngler(FishingCall call)
    {
        if (rooms.FindByHost(call.User.Id) is { } room)
            rooms.Close(room);
        return anglers.TryReset(call.User.Id) ? new { } : throw new RefusedException(ErrorCode.NotUnderstood, "Land your fish first.");
    }

    /// <summary>Reads the caller's clock, after setting it when a time is given.</summary>
    private object Time(FishingCall call, NewTime request)
    {
        // Stores a difference, not a time, so the angler's clock keeps running. If the server is
        // at 1000 and 4600 is asked for, the offset is 3600, and ten seconds later the angler is
        // at 4610.
        if (request.DateTime is { } seconds)
            Change(call.User, angler => angler.Debug.ClockOffset = DateTimeOffset.FromUnixTimeSeconds(seconds) - clock.GetUtcNow());
        var current = anglers.Read(call.User.Id);
        // The time is sent as an int, so one beyond its range is held at the int maximum instead
        // of wrapping to a negative number.
        return new
        {
            current_time = int.CreateSaturating(current.Now.ToUnixTimeSeconds()),
            setting = new { offset = (long)current.Debug.ClockOffset.TotalSeconds },
        };
    }

    private void Update(Angler angler, InvitationUpdate request)
    {
        switch (request.Action)
        {
            case "set-invite-possible":
                angler.Today.InvitationsSent = 0;
                break;
            case "set-invite-possible-count":
                // The angler stores invitations sent, not those left, so the wanted number is
                // subtracted. With 10 a day, asking for 3 stores 7.
                angler.Today.InvitationsSent = tables.Rules.InvitationsADay - Checked(request.InvitePossibleCount);
                break;
            case "update-established-count":
                // Lowering is a plain assignment, but raising goes through EstablishInvitation
                // once for each step, so that its effects take place. From 5, a request for 3 sets
                // 3 and skips the loop, while 7 makes two calls. Checked refuses a number out of
                // range before the count changes.
                angler.InvitationsEstablished = Math.Min(angler.InvitationsEstablished, Checked(request.EstablishedCount));
                while (angler.InvitationsEstablished < request.EstablishedCount)
                    angler.EstablishInvitation("Developer");
                break;
            default:
                throw Unknown(request.Action);
        }
    }

    private void Update(Angler angler, UserUpdate request)
    {
        switch (request.Action)
        {
            case "set-exp":
                // Experience starts again from 0 and is then gained through GainExp. The level is
                // not set here, so counting starts at the present one.
                angler.Season.Exp = 0;
                angler.GainExp(Checked(request.Exp));
                break;
            case "set-level":
                SetLevel(angler, request.Level, request.IsJustBefore != 0);
                break;
            case "set-location-open-level":
                SetLevel(angler, tables.Spots.Get(request.OpenTargetLocationId).Level, request.IsJustBefore != 0);
                break;
            case "set-location-full-open-level":
                // The highest level that any spot asks for opens them all.
                SetLevel(angler, tables.Spots.Max(spot => spot.Level), isJustBefore: false);
                break;
            case "add-battle-status-point":
                Give(angler, Reward.StatusPoint, 1, Checked(request.AddStatusPoint));
                break;
            case "enable-reset-battle-status":
                // Lets the reset in BattleStatusRoutes succeed again on the same day.
                angler.Today.HasResetStatus = false;
                break;
            case "delete-season-pass":
                angler.Season.HasPass = false;
                break;
            case "complete-picturebook":
                FillBook(angler, request);
                break;
            default:
                throw Unknown(request.Action);
        }
    }

    /// <summary>With isJustBefore, the angler lacks one point of experience, so that the next fight reaches the level.</summary>
    private void SetLevel(Angler angler, int level, bool isJustBefore)
    {
        // Exp counts from the start of a level, and a level's row holds what it takes to leave it.
        // If level 4 takes 300, asking for just before 5 gives level 4 with 299. The lowest level
        // has none before it, so it is set itself, with 0.
        var before = isJustBefore ? tables.Levels.Find(tables.Levels.Get(level).Id - 1) : null;
        angler.Season.Level = before?.Id ?? tables.Levels.Get(level).Id;
        angler.Season.Exp = before is null ? 0 : before.Exp - 1;
        // BestLevel is overwritten too, so it can go down as well as up.
        angler.BestLevel = angler.Season.Level;
    }

    /// <summary>Lands all fish of the named areas and spots. With IsShortage, the first is left to be caught.</summary>
    private void FillBook(Angler angler, UserUpdate request)
    {
        // A spot counts if either list names it. A list that is null matches nothing.
        var spots = tables.Spots.Where(spot => request.AreaIdList?.Contains(spot.Area) == true || request.LocationIdList?.Contains(spot.Id) == true);
        // Growth scales the length, and its cube scales the weight. At 1.5, a fish of 40 cm and
        // 1000 g is landed with 60 cm and 3375 g. The casts cut off fractions.
        var growth = request.IsFishStatusMax != 0 ? tables.Rules.Largest : 1;
        // Distinct must come before Skip. A fish living at two chosen spots would otherwise be
        // skipped once and still landed through its second entry.
        foreach (var fish in spots.SelectMany(tables.FishAt).Distinct().Skip(request.IsShortage != 0 ? 1 : 0))
            angler.Land(
                new LandedFish(fish, (int)(fish.Cm * growth), (int)(fish.Grams * Math.Pow(growth, 3)), SizeRank: 0, WeightRank: 0, Medals: 0)
            );
    }

    /// <summary>
    /// Zero is let through, and a negative amount is refused before the reward is built.
    /// </summary>
    private static void Give(Angler angler, string category, int id, int amount) =>
        angler.Give(
            new Reward(category, id, amount >= 0 ? amount : throw new RefusedException(ErrorCode.NotUnderstood, "An amount is never negative.")),
            "DEBUG"
        );

    /// <summary>
    /// The action is checked first, so an unknown one clears nothing.
    /// </summary>
    private static void Reset(Command request, params Action[] clear)
    {
        if (request.Action != "reset")
            throw Unknown(request.Action);
        foreach (var each in clear)
            each();
    }

    /// <summary>
    /// Both ends are allowed: 0 and 1000000 pass, -1 and 1000001 are refused.
    /// </summary>
    private static int Checked(int number) =>
        number is >= 0 and <= MaxGrant ? number : throw new RefusedException(ErrorCode.NotUnderstood, $"Numbers go from 0 to {MaxGrant}.");

    private static RefusedException Unknown(string? action) => new(ErrorCode.NotUnderstood, $"There is no action \"{action}\".");

    private sealed record Nothing;

    private sealed record Command(string? Action);

    private sealed record NewTime(int? DateTime = null);

    private sealed record Gauge(string MatchId, int BossGaugeProgress);

    private sealed record Outcome(int FishingSuccessMode, int ClearFlag);

    /// <summary>
    /// Shared by the three grant calls, each of which reads only its own members. The defaults let
    /// a body leave out the rest.
    /// </summary>
    private sealed record Grant(int Amount = 0, int ItemId = 0, int ShipSkinId = 0);

    private sealed record InvitationUpdate(int InvitePossibleCount, int EstablishedCount, string? Action);

    /// <summary>
    /// Shared by all user_update actions, each of which reads only the members it needs. The
    /// numbers whose names start with Is are flags, where anything but 0 means yes.
    /// </summary>
    private sealed record UserUpdate(
        List<int>? AreaIdList,
        List<int>? LocationIdList,
        int IsFishStatusMax,
        int IsShortage,
        int Level,
        int Exp,
        int IsJustBefore,
        int OpenTargetLocationId,
        int AddStatusPoint,
        string? Action
    );
}
