namespace Tesmira.Avatars;

// Items that users make from other items.
public sealed partial class PartsSet
{
    /// <summary>An item that a user has made from another.</summary>
    public PartsSet(Api.Creator message)
    {
        Id = (int)message.Id;
        ExternalUse = message.ExternalUse;
        Type = message.Type;
        CategoryEnum = ValueOf<PartsSetCategory>(message.Category);
        StartDate = message.StartDate?.ToDateTime() ?? default;
        InternalName = message.InternalName;
        BasePartsSetId = (int)message.BasePartsSetId;
        Color = new PartsSetColor("", message.ClosetColors);
        ExistThumbnail = message.Thumbnail != "";
        VariantParams = [.. message.VariantParams.Select(param => new AvatarCreatorVariantParam(param))];
        IsCreator = true;
        IsEditable = message.IsEditable;
        Thumbnail = message.Thumbnail;
    }

    public bool IsCreator { get; init; }
    public bool IsEditable { get; init; }
    public string InternalName { get; set; } = "";
    public int BasePartsSetId { get; init; }
    public IReadOnlyList<AvatarCreatorVariantParam> VariantParams { get; set; } = [];

    /// <summary>Whether the item has an icon of its own, on the storage server. Else it shows that of its base.</summary>
    public bool ExistThumbnail { get; init; }

    /// <summary>The colours that the maker has given it; the list can be edited.</summary>
    public List<string> ClosetColors => Color?.Colors ?? [];

    public AvatarCreatorVariantParam? GetParam(string variantType) =>
        IsCreator ? VariantParams.FirstOrDefault(param => param.Type == variantType) : null;

    /// <summary>Adds a copy of the last colour, while there is room.</summary>
    public void AddColorIndex()
    {
        if (!IsCreator || ClosetColors.Count >= MaxColors)
            return;
        ClosetColors.Add(ClosetColors.LastOrDefault("#000000"));
        foreach (var param in VariantParams)
            param.AddColorIndex();
        Color?.SetAcquiredAll(false);
        Color?.SetAvailableAll(true);
    }

    /// <summary>Removes a colour, counted from 1, unless it is the only one.</summary>
    public void DeleteColorIndex(int index)
    {
        if (!IsCreator || ClosetColors.Count <= 1 || index < 1 || index > ClosetColors.Count)
            return;
        ClosetColors.RemoveAt(index - 1);
        foreach (var param in VariantParams)
            param.DeleteColorIndex(index);
    }
}
