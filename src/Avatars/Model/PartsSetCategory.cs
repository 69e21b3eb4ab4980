namespace Tesmira.Avatars;

/// <summary>The groups in which the closet shows items.</summary>
public enum PartsSetCategory
{
    None,
    All,
    Original,
    Hair,
    Wig,
    Eyes,
    ColorContact,
    Eyebrows,
    FaceMouth,
    Beard,
    Ears,
    DecalCheek,
    DecalMole,
    Tops,
    Bottoms,
    SetClothes,
    Shoes,
    AccessoryHat,
    AccessoryEars,
    AccessoryGlasses,
    DecalTattoo,
    AccessoryBody,
    AccessoryArms,
    Background,
    Floor,
    AvatarEmote,
    Sale,
}

/// <summary>How an item is obtained.</summary>
public enum PartsSetType
{
    Undefined,
    Free,
    Reward,
    Purchased,
    Unavailable,
}
