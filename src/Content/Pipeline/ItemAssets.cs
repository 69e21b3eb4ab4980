namespace Tesmira.Content;

/// <summary>The files that the program loads because the table of items names them: the items' parts, and their icons in the closet.</summary>
internal static class ItemAssets
{
    /// <summary>A message for each part and icon that has no file.</summary>
    public static IReadOnlyList<string> Missing(ProjectFolder project, ContentIndex index) =>
        [
            .. from item in AvatarItem.ReadAll(project)
            from body in item.Bodies
            from path in PathsOf(item, body).Distinct()
            where !index.Has(path)
            select $"Nobody makes {path}, which the item {item.CodeName(body)} needs.",
        ];

    private static IEnumerable<string> PathsOf(AvatarItem item, string? body)
    {
        if (item.IsInCloset)
            yield return $"{AssetPaths.Root}Images/ClosetIcon/{item.Thumbnail}.png";
        if (item.IsBlank)
            yield break;
        foreach (var (_, name, slot) in item.Parts(body))
            yield return slot switch
            {
                "Background" or "Floor" => AssetPaths.Background(slot, name),
                "AvatarEmote" when item.IsWholeEmote => $"{AssetPaths.Root}Parameters/SequenceAnimation/{name}.asset",
                "AvatarEmote" => $"{AssetPaths.Root}Parameters/Animation/{name}.asset",
                "FaceMouth" => AssetPaths.Parameter(body!, slot, name),
                _ when item.PaintKind is { } kind => AssetPaths.Parameter(body!, kind, name),
                _ => AssetPaths.Part(body!, slot, name),
            };
    }
}
