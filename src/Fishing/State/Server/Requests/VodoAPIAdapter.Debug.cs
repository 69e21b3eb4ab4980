/*
 * Adds the developers' requests to VodoAPIAdapter, for changing the time, shop, medals, level and
 * other state. Each public method packs its arguments into a request and sends it through
 * RequestWithErrorHandle. Changes to the user share one request type and go through UpdateUser,
 * where the action text says which change is meant. The user reset and the level changes also pass
 * through ThenStop, which calls StopMultiGame after the reply. None of the methods takes a
 * cancellation token.
 */
namespace Tesmira.Fishing;

// For developers; the server answers these in debug sessions only.
public sealed partial class VodoAPIAdapter
{
    public Task<DebugTimeResponse> GetTimeByDebug() => RequestWithErrorHandle(new DebugGetTimeApi { Request = new() });

    public Task<DebugTimeResponse> SetTimeByDebug(int dateTime, string timeDiff) =>
        RequestWithErrorHandle(new DebugPostTimeApi { Request = new(dateTime, timeDiff) });

    public Task<DebugBannerResponse> UpdateBannerByDebug(string action) => RequestWithErrorHandle(new DebugBannerApi { Request = new(action) });

    public Task<DebugShopResponse> UpdateShopByDebug(string action) => RequestWithErrorHandle(new DebugShopApi { Request = new(action) });

    public Task<DebugCollabBonusResponse> UpdateCollabBonusByDebug(string action) =>
        RequestWithErrorHandle(new DebugCollabBonusApi { Request = new(action) });

    public Task<DebugBossGaugeProgressResponse> SetBossGaugeProgressByDebug(string matchId, int bossGaugeProgress) =>
        RequestWithErrorHandle(new DebugBossGaugeProgressApi { Request = new(matchId, bossGaugeProgress) });

    public Task<DebugFullGeneratorResponse> FullGeneratorByDebug() => RequestWithErrorHandle(new DebugFullGeneratorApi { Request = new() });

    public Task<DebugUserFishingResponse> SetFishingSuccessModeByDebug(int fishingSuccessMode, int clearFlag) =>
        RequestWithErrorHandle(new DebugUserFishingApi { Request = new(fishingSuccessMode, clearFlag) });

    public Task<DebugGrantMedalResponse> GrantMedalByDebug(int amount) => RequestWithErrorHandle(new DebugGrantMedalApi { Request = new(amount) });

    public Task<DebugGrantItemResponse> GrantItemByDebug(int itemId, int amount) =>
        RequestWithErrorHandle(new DebugGrantItemApi { Request = new(itemId, amount) });

    public Task<DebugGrantShipSkinResponse> GrantShipSkinByDebug(int shipSkinId) =>
        RequestWithErrorHandle(new DebugGrantShipSkinApi { Request = new(shipSkinId) });

    /// <summary>
    /// The three invitation methods share one request of two counts and an action, and send 0 for a
    /// count that the action doesn't concern: a count of 5 goes out here as 5, 0 and
    /// "set-invite-possible-count".
    /// </summary>
    public Task<DebugInvitationResponse> SetInvitePossibleCountByDebug(int invitePossibleCount) =>
        RequestWithErrorHandle(new DebugInvitationApi { Request = new(invitePossibleCount, 0, "set-invite-possible-count") });

    public Task<DebugInvitationResponse> ResetInvitePossibleByDebug() =>
        RequestWithErrorHandle(new DebugInvitationApi { Request = new(0, 0, "set-invite-possible") });

    public Task<DebugInvitationResponse> UpdateInviteEstablishedCountByDebug(int inviteEstablishedCount) =>
        RequestWithErrorHandle(new DebugInvitationApi { Request = new(0, inviteEstablishedCount, "update-established-count") });

    /// <summary>
    /// The caller chooses the action here, while the other user updates fix it. The two flags are
    /// passed by position, isFishStatusMax first, which is the reverse of this method's own order.
    /// Both are ints, so the compiler wouldn't notice a swap.
    /// </summary>
    public Task<DebugUserUpdateResponse> CompletePictureBookByDebug(
        IReadOnlyList<int> areaList,
        IReadOnlyList<int> locationList,
        int isShortageUntilComplete,
        int isFishStatusMax,
        string action
    ) => UpdateUser(new(areaList, locationList, isFishStatusMax, isShortageUntilComplete, Action: action));

    /// <summary>
    /// Only the named fields are set and the rest keep the request's defaults, so the action has to
    /// match the field that is filled in.
    /// </summary>
    public Task<DebugUserUpdateResponse> ChangeExpByDebug(int exp) => UpdateUser(new(Exp: exp, Action: "set-exp"));

    public Task<DebugUserUpdateResponse> EnableResetStatusByDebug() => UpdateUser(new(Action: "enable-reset-battle-status"));

    public Task<DebugUserUpdateResponse> AddStatusPointByDebug(int statusPoint) =>
        UpdateUser(new(AddStatusPoint: statusPoint, Action: "add-battle-status-point"));

    public Task<DebugUserUpdateResponse> ResetSeasonPassByDebug() => UpdateUser(new(Action: "delete-season-pass"));

    public Task<DebugAlpha1InitResponse> Alpha1InitByDebug() => ThenStop(RequestWithErrorHandle(new DebugUserInitApi { Request = new() }));

    /// <summary>
    /// ThenStop wraps the whole update, so the caller gets the reply only after StopMultiGame has
    /// run.
    /// </summary>
    public Task<DebugUserUpdateResponse> ChangeLevelByDebug(int level, int isJustBefore) =>
        ThenStop(UpdateUser(new(Level: level, IsJustBefore: isJustBefore, Action: "set-level")));

    /// <summary>
    /// Sends the location instead of a level; Level keeps its default, and the action tells the
    /// server to go by the location.
    /// </summary>
    public Task<DebugUserUpdateResponse> ChangeLevelWithTargetLocationIdByDebug(int openTargetLocationId, int isJustBefore) =>
        ThenStop(UpdateUser(new(IsJustBefore: isJustBefore, OpenTargetLocationId: openTargetLocationId, Action: "set-location-open-level")));

    public Task<DebugUserUpdateResponse> ChangeLevelUntilAllLocationOpenByDebug() =>
        ThenStop(UpdateUser(new(Action: "set-location-full-open-level")));

    private Task<DebugUserUpdateResponse> UpdateUser(DebugUserUpdateRequest request) =>
        RequestWithErrorHandle(new DebugUserUpdateApi { Request = request });

    /// <summary>
    /// The request is already under way when it is passed in; this only waits for it.
    /// </summary>
    private async Task<T> ThenStop<T>(Task<T> request)
    {
        // Has to come before the stop: if the request fails, the exception leaves here,
        // StopMultiGame isn't called, and the caller sees the failure.
        var response = await request;
        StopMultiGame();
        return response;
    }
}
