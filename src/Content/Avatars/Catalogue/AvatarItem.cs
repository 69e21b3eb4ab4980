using System.Globalization;

namespace Tesmira.Content;

/// <summary>One row of the wardrobe: a thing that both bodies can wear, or one that needs no body.</summary>
internal sealed record AvatarItem(string Code, string Name, string Category, string Recipe, IReadOnlyList<int> Ids, string GivenPartIds, string Type)
{
    private const string Table = "content/avatars/items.csv";
    private const string EmoteSlot = "AvatarEmote";

    private static readonly string[] BodyCodes = [BodyShape.F001.Code, BodyShape.M001.Code];

    private static readonly Dictionary<string, string[]> SlotsOfCategory = new()
    {
        ["Ears"] = ["Ears"],
        ["Eyes"] = ["FaceEyes"],
        ["Eyebrows"] = ["Eyebrows"],
        ["FaceMouth"] = ["FaceMouth"],
        ["Hair"] = ["Hair"],
        ["Wig"] = ["Wig"],
        ["ColorContact"] = ["ColorContact"],
        ["DecalCheek"] = ["DecalCheek"],
        ["DecalMole"] = ["DecalMole"],
        ["DecalTattoo"] = ["DecalTattoo"],
        ["Beard"] = ["BeardDecal"],
        ["AccessoryEars"] = ["ACC_LeftEar", "ACC_RightEar"],
        ["Tops"] = ["Trunk", "LeftArm", "RightArm"],
        ["Bottoms"] = ["Waist", "Legs"],
        ["SetClothes"] = ["Trunk", "LeftArm", "RightArm", "Waist", "Legs"],
        ["Shoes"] = ["Shoes"],
        ["AccessoryHat"] = ["ACC_FrontCenterHair"],
        ["AccessoryGlasses"] = ["ACC_CenterEye_Glasses"],
    };

    /// <summary>Means that nothing of the category is worn.</summary>
    public bool IsBlank => Name == "BLANK";

    /// <summary>An emote that moves the whole body.</summary>
    public bool IsWholeEmote => Code.StartsWith("WE");

    /// <summary>The kind of parameter file of an item that is only a texture on the face or the eyes; null for all others.</summary>
    public string? PaintKind =>
        Category switch
        {
            "ColorContact" or "Beard" => Category,
            "DecalCheek" or "DecalMole" or "DecalTattoo" => "Decal",
            _ => null,
        };

    /// <summary>The bodies that it is made for; a single null when it fits all.</summary>
    public IEnumerable<string?> Bodies => Ids.Count == 1 ? (string?[])[null] : BodyCodes;

    /// <summary>The slots of the body that it occupies.</summary>
    public IReadOnlyList<string> Slots =>
        SlotsOfCategory.GetValueOrDefault(Category) ?? [.. GivenPartIds.Split(' ').Select(part => part.Split(':')[0])];

    public static IReadOnlyList<AvatarItem> ReadAll(ProjectFolder project)
    {
        var items = CsvRows
            .Read(Path.Combine(project.Root, Table))
            .Select(row => new AvatarItem(
                row["code"],
                row["name"],
                row["category"],
                row["recipe"],
                [.. BodyCodes.Select(body => row[body + " id"]).Where(id => id != "").Select(int.Parse)],
                row["part ids"],
                row.GetValueOrDefault("type") is { Length: > 0 } type ? type : "Free"
            ))
            .ToList();
        foreach (var id in items.SelectMany(item => item.Ids).GroupBy(id => id).Where(id => id.Count() > 1))
            throw new ContentException($"{Table}: the id {id.Key} stands there twice.");
        foreach (var code in items.GroupBy(item => item.Code).Where(code => code.Count() > 1))
            throw new ContentException($"{Table}: the code {code.Key} stands there twice.");
        return items;
    }

    public int Id(string? body) => Ids[BodyIndex(body)];

    /// <summary>Its name in the catalogue, which contains the body's code.</summary>
    public string CodeName(string? body) => body == null || Ids.Count == 1 ? $"{Code}_{Name}" : $"{Code}_{body}_{Name}";

    /// <summary>Whether users can choose it, and so see its thumbnail.</summary>
    public bool IsInCloset => Category != "None";

    /// <summary>The name of its thumbnail in the closet, the same for both bodies.</summary>
    public string Thumbnail => Category == EmoteSlot ? $"{Code}_{Name}_{(IsWholeEmote ? "Whole" : "Gesture")}Emote" : $"{Code}_{Name}";

    /// <summary>Id, name and slot of its parts.</summary>
    public IEnumerable<(int Id, string Name, string Slot)> Parts(string? body) =>
        Slots.Select((slot, index) => (PartId(slot, index, BodyIndex(body)), PartName(slot, body), slot));

    private int BodyIndex(string? body) => Ids.Count == 1 ? 0 : Math.Max(0, Array.IndexOf(BodyCodes, body));

    private string PartName(string slot, string? body) =>
        slot switch
        {
            _ when IsBlank => "BLANK",
            EmoteSlot => (IsWholeEmote ? "WholeEmoteAnimation" : "GestureAnimation")
                + int.Parse(Code[2..]).ToString("D7", CultureInfo.InvariantCulture),
            _ => $"{CodeName(body)}_{slot}",
        };

    private int PartId(string slot, int index, int body)
    {
        var given = GivenPartIds.Split(' ').Select(part => part.Split(':')).FirstOrDefault(part => part[0] == slot)?[1].Split('/')[body];
        return string.IsNullOrEmpty(given) ? Ids[body] * 10 + index : int.Parse(given);
    }
}
