namespace Tesmira.LocalServers;

/// <summary>The rows of the tables "furniture" and "furniture-categories".</summary>
internal sealed class FurnitureCatalogue(ServerOptions options)
{
    public IReadOnlyList<FurnitureCategory> Categories { get; } = MasterTable.Read<FurnitureCategory>(options, "furniture-categories");
    public IReadOnlyList<Furniture> All { get; } = MasterTable.Read<Furniture>(options, "furniture");

    public Furniture? Find(long id) => All.FirstOrDefault(piece => piece.Id == id);

    public FurnitureCategory CategoryOf(Furniture piece) => Categories.First(category => category.Name == piece.Category);
}

internal sealed record FurnitureCategory(int Id, string Name, Api.RoomFurnitureCategoryGroup Group);

/// <param name="Free">How many of it every user has.</param>
/// <param name="Limit">How many may stand in one room.</param>
/// <param name="Base">With <paramref name="Image"/>: the piece whose template shows that image.</param>
internal sealed record Furniture(int Id, string Name, string Category, int Free, int Limit, string Picture = "", int Base = 0, string Image = "");
