namespace Tesmira.Avatars;

/// <summary>An item of the catalogue: what the closet shows as one thing, made of parts for one or more slots.</summary>
public sealed class PartsSet
{
    public const string SuffixBlank = "_BLANK";

    /// <summary>How many colours an item can have.</summary>
    public const int MaxColors = 10;

    public PartsSet() { }

    public PartsSet(Api.PartsSet message)
    {
        Id = (int)message.Id;
        CodeName = message.CodeName;
        ExternalUse = message.ExternalUse;
        TypeEnum = ValueOf<PartsSetType>(message.Type);
        CategoryEnum = ValueOf<PartsSetCategory>(message.Category);
        Thumbnail = message.Thumbnail;
        StartDate = message.StartDate?.ToDateTime() ?? default;
    }

    /// <summary>An item that a user has made from another.</summary>
    public PartsSet(Api.Creator message)
    {
        Id = (int)message.Id;
        ExternalUse = message.ExternalUse;
        TypeEnum = ValueOf<PartsSetType>(message.Type);
        CategoryEnum = ValueOf<PartsSetCategory>(message.Category);
        StartDate = message.StartDate?.ToDateTime() ?? default;
        InternalName = message.InternalName;
        BasePartsSetId = (int)message.BasePartsSetId;
        Color = new PartsSetColor("", message.ClosetColors);
        VariantParams = [.. message.VariantParams.Select(param => new AvatarCreatorVariantParam(param))];
        IsCreator = true;
        IsEditable = message.IsEditable;
        Thumbnail = message.Thumbnail;
    }

    public int Id { get; init; }

    /// <summary>Holds the body that the item fits. An item that a user has made has that of its base.</summary>
    public string CodeName { get; set; } = "";
    public PartsSetType TypeEnum { get; init; }
    public PartsSetCategory CategoryEnum { get; init; }

    /// <summary>Whether the item may be used outside of the app.</summary>
    public bool ExternalUse { get; init; }
    public string Thumbnail { get; set; } = "";
    public DateTime StartDate { get; init; }
    public IReadOnlyList<Part> Parts { get; set; } = [];

    /// <summary>Null when the item's colours are mixed freely.</summary>
    public PartsSetColor? Color { get; set; }
    public AdjusterSettings AdjusterSettings { get; set; } = new();

    /// <summary>Whether the user owns the item.</summary>
    public bool Acquired { get; set; }

    public bool IsCreator { get; init; }
    public bool IsEditable { get; init; }
    public string InternalName { get; init; } = "";
    public int BasePartsSetId { get; init; }
    public IReadOnlyList<AvatarCreatorVariantParam> VariantParams { get; init; } = [];

    public Original OriginalType =>
        CategoryEnum is PartsSetCategory.Background or PartsSetCategory.Floor or PartsSetCategory.AvatarEmote
            ? Original.All
            : OriginalUtil.Estimate(CodeName);

    /// <summary>Whether this is the choice to wear nothing of the category.</summary>
    public bool IsBlank => CodeName.EndsWith(SuffixBlank, StringComparison.Ordinal);

    /// <summary>Whether the user owns all that can be had of the item.</summary>
    public bool IsAllAcquiredInAvailable => Color?.IsAllAcquiredInAvailable ?? (ClosetCategoryUtil.IsAvailableHsvSlider(CategoryEnum) && Acquired);

    public bool IsAvailableColorIndex(int index) => Color?.IsAvailable(index) ?? index is >= 0 and < MaxColors;

    public bool IsAcquiredColorIndex(int index) => Color?.IsAcquired(index) ?? index is >= 0 and < MaxColors;

    /// <summary>The first colour that can be chosen, or null.</summary>
    public SelectColor? GetSelectColorFirstAvailable() =>
        Color?.AvailableColors.Index().FirstOrDefault(color => color.Item != "") is (var index, { } color)
            ? SelectColor.OriginalSelection(color, IdOf(index))
            : null;

    /// <summary>The colour of an id such as "0001": an empty text when it cannot be chosen, null when there is none.</summary>
    public string? GetColorHtmlString(string? colorId) =>
        (Color?.AvailableColors ?? ColorUtil.Default10Colors)
            .Index()
            .Where(color => IdOf(color.Index) == colorId)
            .Select(color => color.Item)
            .FirstOrDefault();

    /// <summary>The id of a colour, counted from 0.</summary>
    public static string IdOf(int colorIndex) => $"{colorIndex + 1:0000}";

    public override string ToString() => $"{Id} {CodeName}";

    private static T ValueOf<T>(string name)
        where T : struct, Enum => Enum.TryParse<T>(name, ignoreCase: true, out var value) ? value : default;
}
