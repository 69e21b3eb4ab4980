namespace Tesmira.Avatars;

/// <summary>An item of the catalogue: what the closet shows as one thing, made of parts for one or more slots.</summary>
public sealed partial class PartsSet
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
        Type = message.Type;
        CategoryEnum = ValueOf<PartsSetCategory>(message.Category);
        Thumbnail = message.Thumbnail;
        StartDate = message.StartDate?.ToDateTime() ?? default;
    }

    public int Id { get; init; }

    /// <summary>The item's name, which also tells which body it fits. For an item that a user has made, this is the name of its base.</summary>
    public string CodeName { get; set; } = "";

    /// <summary>As the server wrote it, so that one which this program does not know goes back unchanged.</summary>
    public string Type { get; set; } = "";
    public PartsSetType TypeEnum
    {
        get => ValueOf<PartsSetType>(Type);
        set => Type = value.ToString();
    }
    public PartsSetCategory CategoryEnum { get; init; }

    /// <summary>Whether the item may be used outside of the app.</summary>
    public bool ExternalUse { get; set; }
    public string Thumbnail { get; set; } = "";
    public DateTime StartDate { get; init; }
    public IReadOnlyList<Part> Parts { get; set; } = [];

    /// <summary>Null when the item's colours are mixed freely.</summary>
    public PartsSetColor? Color { get; set; }
    public AdjusterSettings AdjusterSettings { get; set; } = new();

    /// <summary>Whether the user owns the item.</summary>
    public bool Acquired { get; set; }

    /// <summary>Whether it is worn in the look that the closet edits.</summary>
    public bool Selected { get; set; }
    public bool Grayed { get; set; }
    public bool NewAcquired { get; set; }

    /// <summary>As a prize of a gacha; 0 in the shop.</summary>
    public int Rarity { get; set; }
    public Api.ShopConsumeType ConsumeType { get; set; }

    /// <summary>The price in the shop.</summary>
    public long ConsumeAmount { get; set; }
    public bool ConsumeAmountDiscounted { get; set; }
    public long ConsumeDiscountPercent { get; set; }

    /// <summary>Orders the shop's list.</summary>
    public int SortPriority { get; set; }

    public Original OriginalType =>
        CategoryEnum is PartsSetCategory.Background or PartsSetCategory.Floor or PartsSetCategory.AvatarEmote
            ? Original.All
            : OriginalUtil.Estimate(CodeName);

    /// <summary>Whether this is the choice to wear nothing of the category.</summary>
    public bool IsBlank => CodeName.EndsWith(SuffixBlank, StringComparison.Ordinal);

    /// <summary>Whether the user owns the item in all colours that are available.</summary>
    public bool IsAllAcquiredInAvailable => Color?.IsAllAcquiredInAvailable ?? Acquired;

    /// <summary>How many colours the item has, available or not.</summary>
    public int AvailableColorsCount => Color?.Colors.Count ?? 0;

    /// <summary>Orders items as the closet lists them: greyed ones last, else the oldest first.</summary>
    public static void Sort(List<PartsSet>? list) => list?.Sort((a, b) => (a.Grayed, a.StartDate, a.Id).CompareTo((b.Grayed, b.StartDate, b.Id)));

    /// <summary>A copy with flags and creator parameters of its own. Colours and parts stay shared.</summary>
    public PartsSet Clone()
    {
        var copy = (PartsSet)MemberwiseClone();
        copy.VariantParams = [.. VariantParams.Select(param => param.Clone())];
        return copy;
    }

    public IReadOnlyList<string>? GetAvailableColors() => Color?.AvailableColors;

    public IReadOnlyList<string>? GetAcquiredColors() => Color?.AcquiredColors;

    /// <summary>Takes a list as <see cref="GetAvailableColors"/> returns it.</summary>
    public void SetAvailableColors(IReadOnlyList<string> colors) => Color?.UpdateAvailable(colors);

    public void ClearAvailableAndAcquiredColors()
    {
        Color?.SetAvailableAll(false);
        Color?.SetAcquiredAll(false);
    }

    public void UpdateAvailableColors(IEnumerable<int>? indexes)
    {
        foreach (var index in indexes ?? [])
            Color?.SetAvailable(index);
    }

    public void UpdateAcquiredColors(IEnumerable<int>? indexes)
    {
        foreach (var index in indexes ?? [])
            Color?.SetAcquired(index);
    }

    public void UpdateAvailableAndAcquiredColors(IEnumerable<int>? indexes)
    {
        UpdateAvailableColors(indexes);
        UpdateAcquiredColors(indexes);
    }

    public bool IsAvailableColorIndex(int index) => Color?.IsAvailable(index) ?? index is >= 0 and < MaxColors;

    public bool IsAcquiredColorIndex(int index) => Color?.IsAcquired(index) ?? index is >= 0 and < MaxColors;

    /// <summary>The first colour that can be chosen, or null.</summary>
    public SelectColor? GetSelectColorFirstAvailable() =>
        Color?.AvailableColors.Index().FirstOrDefault(color => color.Item != "") is (var index, { } color)
            ? SelectColor.OriginalSelection(color, IdOf(index))
            : null;

    /// <summary>The colour with an id such as "0001": an empty text when it cannot be chosen, null when there is none.</summary>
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
