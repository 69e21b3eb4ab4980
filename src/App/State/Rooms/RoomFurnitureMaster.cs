/*
 * Builds the catalogue from the server's messages and links it both ways: a piece refers to its
 * category, and a category lists its pieces. The constructor makes the categories first, then the
 * pieces that look them up, and last fills the categories' lists. The models read most values
 * straight from their message.
 */
namespace Tesmira.Features;

public enum RoomFurnitureDistributionType
{
    /// <summary>
    /// As the zero value this is also what DistributionType returns for a number it doesn't
    /// recognise.
    /// </summary>
    Unavailable,
    Free,
    Purchased,
    Reward,
}

/// <summary>Where the pieces of a category go. Those of <see cref="Other"/> dress the room as a whole.</summary>
public enum RoomFurnitureCategoryGroup
{
    Undefined,
    Floor,
    Wall,
    Other,
    Ceiling,
}

/// <summary>The catalogue of all furniture, in the server's order.</summary>
public sealed class RoomFurnitureMaster
{
    public RoomFurnitureMaster(IEnumerable<Api.RoomFurnitureCategory> categories, IEnumerable<Api.RoomFurniture> furniture)
    {
        CategoryList = [.. categories.Select(static message => new RoomFurnitureCategoryModel(message))];
        // The lists are filled at once, not evaluated lazily, so the loop below links the same
        // objects that the properties return. A piece whose category id matches none gets a null
        // Category: it stays in this list but appears in no category's.
        FurnitureList =
        [
            .. furniture.Select(message => new RoomFurnitureModel(
                message,
                CategoryList.FirstOrDefault(category => category.CategoryId == message.CategoryId)
            )),
        ];
        foreach (var piece in FurnitureList)
            piece.Category?.FurnitureList.Add(piece);
    }

    public IReadOnlyList<RoomFurnitureCategoryModel> CategoryList { get; }
    public IReadOnlyList<RoomFurnitureModel> FurnitureList { get; }
}

public sealed class RoomFurnitureCategoryModel(Api.RoomFurnitureCategory message)
{
    public long CategoryId => message.CategoryId;
    /// <summary>
    /// IsDefined checks the enum type of the message's field, and the cast then carries the number
    /// over, so the members of both enums must agree in their numbers. An undefined number becomes
    /// Undefined.
    /// </summary>
    public RoomFurnitureCategoryGroup CategoryGroup =>
        Enum.IsDefined(message.CategoryGroup) ? (RoomFurnitureCategoryGroup)message.CategoryGroup : default;
    public long Priority => message.Priority;
    public string IconUrl => message.IconUrl;
    /// <summary>
    /// Empty until the constructor of RoomFurnitureMaster adds the pieces, in catalogue order.
    /// </summary>
    public List<RoomFurnitureModel> FurnitureList { get; } = [];
}

public sealed class RoomFurnitureModel(Api.RoomFurniture message, RoomFurnitureCategoryModel? category)
{
    public const long InvalidFurnitureId = -1;
    /// <summary>
    /// Also the category of an inventory item that has no catalogue entry yet.
    /// </summary>
    public const long InvalidCategoryId = -1;

    public long FurnitureId => message.FurnitureId;
    public string Name => message.Name;
    public long CategoryId => message.CategoryId;
    public RoomFurnitureCategoryModel? Category => category;
    public RoomFurnitureDistributionType DistributionType =>
        Enum.IsDefined(message.DistributionType) ? (RoomFurnitureDistributionType)message.DistributionType : default;

    /// <summary>How many may stand in one room.</summary>
    public long PlacementLimit => message.PlacementLimit;
    public long CountForFree => message.CountForFree;
    public string IconUrl => message.IconUrl;
    public bool ExternalUse => message.ExternalUse;
    public RoomFurnitureCustomTextureModel? CustomTexture { get; } =
        message.CustomTexture is { } custom ? new(custom.BaseFurnitureId, custom.CustomTextureImageUrl) : null;
}

/// <summary>Makes a piece out of another's template and an image of its own.</summary>
public sealed record RoomFurnitureCustomTextureModel(long BaseFurnitureId, string CustomTextureImageUrl);
