/*
 * Reads and changes the player's own data on the server: login, items, skins, bets and battle
 * status. Each method builds its request from its arguments and leaves retries, maintenance and
 * giving up to RequestWithErrorHandle. The replies are not stored here, so bringing them into the
 * game's state is left to the caller.
 */
namespace Tesmira.Fishing;

// The user's own record, equipment and battle status.
public sealed partial class VodoAPIAdapter
{
    public Task<GetUserResponse> GetUserData(CancellationToken token) => RequestWithErrorHandle(new GetUserApi { Request = new() }, token);

    /// <summary>
    /// The invite code may be null and is then put into the request as null.
    /// </summary>
    public Task<UserLoginResponse> PostUserLogin(string? inviteCode, CancellationToken token) =>
        RequestWithErrorHandle(new UserLoginApi { Request = new(inviteCode) }, token);

    public Task<UserGeneratorReceiveResponse> PostUserGeneratorReceive(CancellationToken token) =>
        RequestWithErrorHandle(new UserGeneratorReceiveApi { Request = new() }, token);

    public Task<GetUserBetListResponse> GetUserBetList(int locationId, CancellationToken token) =>
        RequestWithErrorHandle(new GetUserBetListApi { Request = new(locationId) }, token);

    public Task<UserItemListResponse> GetUserItemList(CancellationToken token) =>
        RequestWithErrorHandle(new UserItemListApi { Request = new() }, token);

    public Task<UserItemUseResponse> PostUserItemUse(long itemId, int amount, CancellationToken token) =>
        RequestWithErrorHandle(new UserItemUseApi { Request = new(itemId, amount) }, token);

    public Task<BoatSkinListResponse> GetBoatSkinList(CancellationToken token) =>
        RequestWithErrorHandle(new BoatSkinListApi { Request = new() }, token);

    public Task<UserBoatSkinEquipResponse> PostBoatSkinEquip(int boatSkinId, CancellationToken token) =>
        RequestWithErrorHandle(new UserBoatSkinEquipApi { Request = new(boatSkinId) }, token);

    /// <summary>
    /// Without a token the caller cannot cancel this: after a failure the task stays open until the
    /// user has answered or a later attempt ends it.
    /// </summary>
    public Task<UserRodEquipResponse> PostRodEquip(int skinId) => RequestWithErrorHandle(new UserRodEquipApi { Request = new(skinId) });

    public Task<GetUserBattleResponse> GetUserBattle(CancellationToken token) =>
        RequestWithErrorHandle(new GetUserBattleApi { Request = new() }, token);

    /// <summary>
    /// The points and the attribute are read from the entity once, before the first attempt. If the
    /// entity changes while the user is asked about a retry, the retry still sends the earlier
    /// values.
    /// </summary>
    public Task<UserBattleStatusUpdateResponse> PostUserBattleStatusUpdate(PlayerStatusEntity entity, CancellationToken token) =>
        RequestWithErrorHandle(
            new UserBattleStatusUpdateApi { Request = new(entity.StrPoint, entity.DexPoint, entity.AgiPoint, entity.LucPoint, entity.Attribute) },
            token
        );

    public Task<UserBattleStatusResetResponse> PostUserBattleStatusReset(CancellationToken token) =>
        RequestWithErrorHandle(new UserBattleStatusResetApi { Request = new() }, token);

    public Task<GetUserBattleAttributeResponse> GetUserBattleAttribute(CancellationToken token) =>
        RequestWithErrorHandle(new GetUserBattleAttributeApi { Request = new() }, token);

    /// <summary>
    /// Sends the attribute alone, whereas PostUserBattleStatusUpdate sends it together with the
    /// four points.
    /// </summary>
    public Task<UserBattleAttributeUpdateResponse> PostUserBattleAttributeUpdate(string attribute, CancellationToken token) =>
        RequestWithErrorHandle(new UserBattleAttributeUpdateApi { Request = new(attribute) }, token);
}
