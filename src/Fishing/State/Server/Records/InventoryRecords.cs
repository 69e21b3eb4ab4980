/*
 * Holds the replies about what a user owns: items, boats and skins. List replies wrap a nullable
 * list of plain records, item use returns a success flag with the item, and the equip replies add
 * nothing to SuccessResponse.
 */
namespace Tesmira.Fishing;

public sealed class UserItemListResponse : IResponse
{
    public List<UserItemData>? UserItemList { get; set; }
}

public sealed class UserItemUseResponse : IResponse
{
    public bool Success { get; set; }
    /// <summary>
    /// Nullable, so check it as well as Success before showing the new amount.
    /// </summary>
    public UserItemData? UserItem { get; set; }
}

public sealed class UserItemData
{
    public long ItemId { get; set; }
    public string? ItemType { get; set; }
    public string? NameLangKey { get; set; }
    public string? FlavorTextLangKey { get; set; }
    public string? UseType { get; set; }
    public int Effect { get; set; }
    public int MaxNum { get; set; }
    public int MaxUsingNum { get; set; }
    public int Amount { get; set; }
    public int UsingAmount { get; set; }
    public int UsingEffect { get; set; }
}

public sealed class BoatSkinListResponse : IResponse
{
    /// <summary>
    /// The name says ship skin although the element type says boat; it is part of the JSON
    /// contract, so renaming it to match the type would break reading unless the old name is kept
    /// in an attribute.
    /// </summary>
    public List<BoatSkin>? UserShipSkinList { get; set; }
}

public sealed class BoatSkin
{
    public int ShipSkinId { get; set; }
    public int RequiredUserLevel { get; set; }
    public string? ShipNameLangKey { get; set; }
    public string? ShipDescriptionLangKey { get; set; }

    /// <summary>Unix seconds; 0 while the boat is locked.</summary>
    public long ObtainedDateTimestamp { get; set; }
}

public sealed class UserBoatSkinEquipResponse : SuccessResponse;

public sealed class UserRodEquipResponse : SuccessResponse;

public sealed class UserSkinEquipResponse : SuccessResponse;

public sealed class GetUserEquippedSkinResponse : IResponse
{
    public List<UserSkin>? UserSkins { get; set; }
}

public sealed class UserSkin
{
    public int UserSkinId { get; set; }
    /// <summary>
    /// The equip requests send a SkinId, not the UserSkinId above; both are ints, so the compiler
    /// does not catch a mix-up.
    /// </summary>
    public int SkinId { get; set; }
    public string? Category { get; set; }
    public string? SubCategory { get; set; }
    public string? SubSubCategory { get; set; }
    public string? Name { get; set; }
}
