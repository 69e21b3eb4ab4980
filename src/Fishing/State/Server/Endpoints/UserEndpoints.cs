/*
 * Defines the calls about the user: profile and login, generator, bets, items, equipment, present
 * box and battle status. Request records choose a path and one of three bases: GetRequest for
 * reads, PostRequest for equipping and for battle updates, IdempotentRequest for login, generator
 * collection, item use and the status reset. Each API class ties a request to its response. Those
 * without a GetMockResponse override keep the behaviour of FishingApi.
 */
namespace Tesmira.Fishing;

public sealed record GetUserRequest() : GetRequest("user/get");

public sealed class GetUserApi : FishingApi<GetUserRequest, GetUserResponse>
{
    public override GetUserResponse GetMockResponse() => Samples.User();
}

/// <summary>
/// The code is null when the user logs in without an invitation.
/// </summary>
public sealed record UserLoginRequest(string? InviteCode) : IdempotentRequest("user/login");

public sealed class UserLoginApi : FishingApi<UserLoginRequest, UserLoginResponse>
{
    public override UserLoginResponse GetMockResponse() => Samples.Login();
}

public sealed record UserGeneratorReceiveRequest() : IdempotentRequest("user/generator/receive");

public sealed class UserGeneratorReceiveApi : FishingApi<UserGeneratorReceiveRequest, UserGeneratorReceiveResponse>
{
    /// <summary>
    /// The figures are chosen to agree with a balance that has just grown: 200 medals now, of which
    /// 100 are the difference.
    /// </summary>
    public override UserGeneratorReceiveResponse GetMockResponse() =>
        new()
        {
            Medal = 200,
            DiffMedal = 100,
            GeneratorMaxToTime = 1800,
        };
}

public sealed record GetUserBetListRequest(int LocationId) : GetRequest("user/bet/list");

public sealed class GetUserBetListApi : FishingApi<GetUserBetListRequest, GetUserBetListResponse>
{
    public override GetUserBetListResponse GetMockResponse() => Samples.Bets();
}

public sealed record UserItemListRequest() : GetRequest("user/item/list");

public sealed class UserItemListApi : FishingApi<UserItemListRequest, UserItemListResponse>
{
    /// <summary>
    /// Samples.Item is passed as the builder, so list entries and the single item in the mock of
    /// UserItemUseApi come from the same method and have the same shape.
    /// </summary>
    public override UserItemListResponse GetMockResponse() => new() { UserItemList = Samples.Range(0, 4, Samples.Item) };
}

/// <summary>
/// The id is a long, as in UserItemData.ItemId, whereas skin and boat ids are ints.
/// </summary>
public sealed record UserItemUseRequest(long ItemId, int Amount) : IdempotentRequest("user/item/use");

public sealed class UserItemUseApi : FishingApi<UserItemUseRequest, UserItemUseResponse>
{
    public override UserItemUseResponse GetMockResponse() => new() { Success = true, UserItem = Samples.Item(1) };
}

/// <summary>
/// Types say BoatSkin while paths and parameters say ship skin; both mean the same thing, so a
/// search for one word misses half of the code.
/// </summary>
public sealed record BoatSkinListRequest() : GetRequest("user/ship_skin/list");

public sealed class BoatSkinListApi : FishingApi<BoatSkinListRequest, BoatSkinListResponse>
{
    public override BoatSkinListResponse GetMockResponse() => Samples.Boats();
}

public sealed record UserBoatSkinEquipRequest(int ShipSkinId) : PostRequest("user/ship_skin/equip");

public sealed class UserBoatSkinEquipApi : FishingApi<UserBoatSkinEquipRequest, UserBoatSkinEquipResponse>;

/// <summary>
/// Rod and skin requests both carry just a SkinId, so the path alone tells the server which slot is
/// meant. Swapping the two types would still compile at many call sites.
/// </summary>
public sealed record UserRodEquipRequest(int SkinId) : PostRequest("user/rod/equip");

public sealed class UserRodEquipApi : FishingApi<UserRodEquipRequest, UserRodEquipResponse>;

public sealed record UserSkinEquipRequest(int SkinId) : PostRequest("user/skin/equip");

public sealed class UserSkinEquipApi : FishingApi<UserSkinEquipRequest, UserSkinEquipResponse>;

/// <summary>
/// Both filters may be null, so a caller can ask without naming a subcategory or a language.
/// </summary>
public sealed record GetUserEquippedSkinRequest(string? SubCategory, string? Lang) : GetRequest("user/skin/getEquipped");

public sealed class GetUserEquippedSkinApi : FishingApi<GetUserEquippedSkinRequest, GetUserEquippedSkinResponse>
{
    public override GetUserEquippedSkinResponse GetMockResponse() => Samples.Skins();
}

public sealed record GetPresentBoxRequest(int PageNum) : GetRequest("medal/calculate");

public sealed class GetPresentBoxApi : FishingApi<GetPresentBoxRequest, GetPresentBoxResponse>
{
    public override GetPresentBoxResponse GetMockResponse() => Samples.Presents();
}

public sealed record GetUserBattleRequest() : GetRequest("user/battle/get");

public sealed class GetUserBattleApi : FishingApi<GetUserBattleRequest, GetUserBattleResponse>;

/// <summary>
/// Carries the four stats together in one request rather than one at a time. Attribute may be null
/// here, unlike in UserBattleAttributeUpdateRequest, which exists to change it.
/// </summary>
public sealed record UserBattleStatusUpdateRequest(int Str, int Dex, int Agi, int Luc, string? Attribute) : PostRequest("user/battle/status/update");

public sealed class UserBattleStatusUpdateApi : FishingApi<UserBattleStatusUpdateRequest, UserBattleStatusUpdateResponse>;

/// <summary>
/// Takes no parameters, and its response derives from BattleStatus, so the caller gets the status
/// in the reply and need not read it again.
/// </summary>
public sealed record UserBattleStatusResetRequest() : IdempotentRequest("user/battle/status/reset");

public sealed class UserBattleStatusResetApi : FishingApi<UserBattleStatusResetRequest, UserBattleStatusResetResponse>
{
    public override UserBattleStatusResetResponse GetMockResponse() => new() { Success = true };
}

public sealed record GetUserBattleAttributeRequest() : GetRequest("user/battle/attribute/get");

public sealed class GetUserBattleAttributeApi : FishingApi<GetUserBattleAttributeRequest, GetUserBattleAttributeResponse>;

public sealed record UserBattleAttributeUpdateRequest(string Attribute) : PostRequest("user/battle/attribute/update");

public sealed class UserBattleAttributeUpdateApi : FishingApi<UserBattleAttributeUpdateRequest, UserBattleAttributeUpdateResponse>;
