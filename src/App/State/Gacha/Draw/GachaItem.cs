using Sarnet = Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>What the reveal needs to know about a drawn item.</summary>
public interface IRarity
{
    int RarityValue { get; }
    string NameValue { get; }
    int GuaranteeTypeValue { get; }

    /// <summary>Whether the reveal is shown even to a user who skips the others.</summary>
    bool IsSpecial => RarityValue >= 4 || GuaranteeTypeValue != 0;
}

/// <summary>A prize. A drawn one is a copy that also has the avatar's body, and the guarantee by which it was drawn.</summary>
public sealed record GachaItem : IRarity
{
    public int ItemId { get; init; }
    public int Rarity { get; init; }
    public string Name { get; init; } = "";
    public int Priority { get; init; }
    public IReadOnlyList<GachaPartsSet> PartsSets { get; init; } = [];

    /// <summary>The user already had it.</summary>
    public bool Duplicated { get; set; }
    public string Original { get; init; } = "Undefined";
    public int GuaranteeType { get; init; }

    int IRarity.RarityValue => Rarity;
    string IRarity.NameValue => Name;
    int IRarity.GuaranteeTypeValue => GuaranteeType;

    public static GachaItem From(Api.GachaItem item) =>
        new()
        {
            ItemId = (int)item.ItemId,
            Rarity = (int)item.Rarity,
            Name = item.Name,
            Priority = (int)item.Priority,
            PartsSets = [.. item.PartsSets.Select(GachaPartsSet.From)],
        };

    public static GachaItem From(Sarnet.GachaItem item) =>
        new()
        {
            ItemId = item.ItemId,
            Rarity = item.Rarity,
            Name = item.Name,
            PartsSets =
            [
                .. item.PartsSets.Select(static set => new GachaPartsSet(set.Id, set.ColorId) { PartsSet = new PartsSet { Id = set.PartsSetId } }),
            ],
            Duplicated = item.Duplicated,
            Original = item.Original,
            GuaranteeType = (int)item.GuaranteeType,
        };

    public Sarnet.GachaItem ToMessage() =>
        new()
        {
            ItemId = ItemId,
            Rarity = Rarity,
            Name = Name,
            PartsSets =
            {
                PartsSets.Select(static set => new Sarnet.GachaPartsSet
                {
                    Id = set.Id,
                    ColorId = set.ColorId,
                    PartsSetId = set.PartsSet.Id,
                }),
            },
            Duplicated = Duplicated,
            Original = Original,
            GuaranteeType = (Sarnet.GachaRarityGuaranteeType)GuaranteeType,
        };

    /// <summary>Ignores what can change while a result is shown, so that a viewer's dialog stays open.</summary>
    public bool Equals(GachaItem? other) =>
        other is not null
        && (ItemId, Rarity, Name, Priority, GuaranteeType) == (other.ItemId, other.Rarity, other.Name, other.Priority, other.GuaranteeType)
        && PartsSets.Select(static set => (set.Id, set.ColorId)).SequenceEqual(other.PartsSets.Select(static set => (set.Id, set.ColorId)));

    public override int GetHashCode() => ItemId;
}

/// <summary>An item of the wardrobe in one colour.</summary>
public sealed class GachaPartsSet(int id, string colorId) : IPartsSetIdAndColor
{
    public int Id => id;
    public string ColorId => colorId;
    public int PartsSetId => id;

    /// <summary>Blank until it has been looked up in the catalogue.</summary>
    [System.Text.Json.Serialization.JsonIgnore]
    public PartsSet PartsSet { get; set; } = new();

    /// <summary>Counted from 0; negative for a colour that cannot be tried on.</summary>
    public int ColorIndex => IndexOf(colorId);

    public static GachaPartsSet From(Api.GachaPartsSet set) => new((int)set.Id, set.ColorId);

    public static int IndexOf(string colorId) => int.TryParse(colorId, out var number) && number is >= 1 and <= PartsSet.MaxColors ? number - 1 : -1;

    public static string GetThumbnailUrl(PartsSet partsSet, string? colorId) =>
        partsSet.IsCreator ? "" : UrlOf(ConfigurationCdn.TesmiraPublicUrlPrefix, partsSet.CodeName, colorId);

    public static string GetCreatorThumbnailUrl(PartsSet partsSet, string? colorId, string domain) =>
        partsSet.IsCreator ? UrlOf(domain, partsSet.Thumbnail, colorId) : "";

    /// <summary>Escapes the colour id: a viewer gets it from the stream, so it must not be able to change the path.</summary>
    private static string UrlOf(string domain, string name, string? colorId) =>
        string.IsNullOrEmpty(colorId) ? "" : $"{domain}parts_set_thumbnail/{name}_{Uri.EscapeDataString(colorId)}.png";
}
