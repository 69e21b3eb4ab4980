/*
 * Declares the server's debug and grant calls as pairs: a request record with its path and values,
 * and an API class that ties it to its response type. The classes add nothing to FishingApi, so in
 * mock mode each returns a new response, marked as successful where it is a SuccessResponse. A new
 * call needs both halves, and the path must match the server's.
 */
namespace Tesmira.Fishing;

/// <summary>
/// The one GET request among these; the others are posts.
/// </summary>
public sealed record DebugAlpha1InitRequest() : GetRequest("debug/alpha1/init");

public sealed class DebugUserInitApi : FishingApi<DebugAlpha1InitRequest, DebugAlpha1InitResponse>;

/// <summary>
/// Shares its path and response type with DebugPostTimeRequest and differs by carrying no values.
/// </summary>
public sealed record DebugGetTimeRequest() : PostRequest("debug/time");

public sealed class DebugGetTimeApi : FishingApi<DebugGetTimeRequest, DebugTimeResponse>;

public sealed record DebugPostTimeRequest(int DateTime, string TimeDiff) : PostRequest("debug/time");

public sealed class DebugPostTimeApi : FishingApi<DebugPostTimeRequest, DebugTimeResponse>;

/// <summary>
/// The action is plain text and isn't checked on this side, as in the shop, bonus and invitation
/// requests.
/// </summary>
public sealed record DebugBannerRequest(string Action) : PostRequest("debug/banner");

public sealed class DebugBannerApi : FishingApi<DebugBannerRequest, DebugBannerResponse>;

public sealed record DebugShopRequest(string Action) : PostRequest("debug/shop");

public sealed class DebugShopApi : FishingApi<DebugShopRequest, DebugShopResponse>;

public sealed record DebugCollabBonusRequest(string Action) : PostRequest("debug/collab_bonus");

public sealed class DebugCollabBonusApi : FishingApi<DebugCollabBonusRequest, DebugCollabBonusResponse>;

public sealed record DebugBossGaugeProgressRequest(string MatchId, int BossGaugeProgress) : PostRequest("debug/boss_gauge_progress");

public sealed class DebugBossGaugeProgressApi : FishingApi<DebugBossGaugeProgressRequest, DebugBossGaugeProgressResponse>;

public sealed record DebugFullGeneratorRequest() : PostRequest("debug/full_generator");

public sealed class DebugFullGeneratorApi : FishingApi<DebugFullGeneratorRequest, DebugFullGeneratorResponse>;

public sealed record DebugUserFishingRequest(int FishingSuccessMode, int ClearFlag) : PostRequest("debug/user_fishing");

public sealed class DebugUserFishingApi : FishingApi<DebugUserFishingRequest, DebugUserFishingResponse>;

/// <summary>
/// The grant requests sit under "grant/" rather than "debug/", so a rule based on the debug prefix
/// would miss them.
/// </summary>
public sealed record DebugGrantMedalRequest(int Amount) : PostRequest("grant/medal");

public sealed class DebugGrantMedalApi : FishingApi<DebugGrantMedalRequest, DebugGrantMedalResponse>;

public sealed record DebugGrantItemRequest(int ItemId, int Amount) : PostRequest("grant/item");

public sealed class DebugGrantItemApi : FishingApi<DebugGrantItemRequest, DebugGrantItemResponse>;

public sealed record DebugGrantShipSkinRequest(int ShipSkinId) : PostRequest("grant/ship_skin");

public sealed class DebugGrantShipSkinApi : FishingApi<DebugGrantShipSkinRequest, DebugGrantShipSkinResponse>;

/// <summary>
/// All three values are required, so a caller that wants only the action must still choose both
/// counts.
/// </summary>
public sealed record DebugInvitationRequest(int InvitePossibleCount, int EstablishedCount, string Action) : PostRequest("debug/invitation");

public sealed class DebugInvitationApi : FishingApi<DebugInvitationRequest, DebugInvitationResponse>;

/// <summary>
/// Every value has a default, so a caller names just those it needs, such as new
/// DebugUserUpdateRequest(Level: 10). The others then stay 0 or null, which leaves no difference
/// between a value left out and an explicit 0.
/// </summary>
public sealed record DebugUserUpdateRequest(
    IReadOnlyList<int>? AreaIdList = null,
    IReadOnlyList<int>? LocationIdList = null,
    int IsFishStatusMax = 0,
    int IsShortage = 0,
    int Level = 0,
    int Exp = 0,
    int IsJustBefore = 0,
    int OpenTargetLocationId = 0,
    int AddStatusPoint = 0,
    string? Action = null
) : PostRequest("debug/user_update");

public sealed class DebugUserUpdateApi : FishingApi<DebugUserUpdateRequest, DebugUserUpdateResponse>;
