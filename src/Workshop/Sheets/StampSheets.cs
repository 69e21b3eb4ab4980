/*
 * Exports each stamp and reaction for look after look and saves one sheet for each look. SaveAsync
 * loads both parameter bundles, then dresses the exporter's single avatar anew and exports
 * everything before it goes on to the next look. An export arrives as a list of layers, which Join
 * lays over each other and turns into the bitmap that the Sheet takes over and frees.
 */
using Tesmira.Avatars;
using Tesmira.Content;

namespace Tesmira.Workshop;

/// <summary>
/// All stamps and reactions at their full size, for each of some looks on both bodies: wide sleeves, bare arms and a shirt, a high hat, wings and a tail.
/// </summary>
internal static class StampSheets
{
    public const string Name = "stamps";

    private const int StampsInRow = 5;

    private static readonly (string Body, string Items)[] Looks =
    [
        ("F001", "Ha0003:6 To0004 Bo0002 AH0001"),
        ("M001", "Ha0002:4 To0007 Bo0004"),
        ("F001", "Ha0004:8 To0005 Bo0002"),
        ("M001", "Ha0006:3 To0010 Bo0003"),
        ("F001", "Ha0003:6 To0004 Bo0002 AH0002 AB0002"),
        ("M001", "Ha0002:4 To0007 Bo0004 AH0001 AB0004"),
    ];

    public static void Save(ProjectFolder project, string folder) => SheetProgram.Run("375x667", (_, _) => SaveAsync(new Outfit(project), folder));

    private static async Task SaveAsync(Outfit outfit, string folder)
    {
        using var bench = new Bench();
        await bench.OpenPieceAsync(new Piece("Sheets/Stamps", static _ => Task.CompletedTask));
        // Lives until the last sheet is saved, and is disposed before the bench because it is
        // declared after it.
        using var unLoader = new AssetBundleMemoryUnLoader();
        var stamps = await MyResources.LoadAvatarStampParameterBundleAsync(unLoader, bench.Lifetime);
        var reactions = await MyResources.LoadReactionStampParameterBundleAsync(unLoader, bench.Lifetime);
        await bench
            .Get<AvatarImageStudio>()
            .WithExporterAsync(
                new SceneObject(Name),
                async exporter =>
                {
                    foreach (var (index, (body, items)) in Looks.Index())
                    {
                        // The same avatar serves all looks, so the reload below must be awaited
                        // before the first export, or stamps would still show the look before.
                        var avatar = exporter.Owner.GetBelow<AvatarModerator>()!;
                        await avatar.ReloadAvatarDirectAsync(
                            new AvatarPartsWithInfo("", 0, outfit.PartsOf(body, "0002", $"{items} Bg0003 Fl0003")),
                            bench.Lifetime
                        );
                        // Stamps and reactions are cut into rows as one sequence: after seven
                        // stamps, the second row would hold two stamps and three reactions.
                        var sheet = new Sheet();
                        foreach (
                            var row in stamps!.GetParameters(exporter.Original).Concat(reactions!.GetParameters(exporter.Original)).Chunk(StampsInRow)
                        )
                        {
                            sheet.BeginRow($"{body} {items}");
                            foreach (var stamp in row)
                                sheet.Add(Join(await exporter.ExportAsync(stamp, new(), bench.Lifetime)));
                        }
                        sheet.Save(Path.Combine(folder, $"{Name}-{index + 1}.png"));
                    }
                    return true;
                }
            );
    }

    /// <summary>
    /// The first layer sets the size of the whole, to which the others are stretched. An empty list
    /// throws.
    /// </summary>
    private static SkiaSharp.SKBitmap Join(List<AvatarImageExportResult> layers)
    {
        using var collage = new Collage(layers[0].Texture.Width, layers[0].Texture.Height);
        foreach (var layer in layers.OrderBy(static layer => layer.Order))
        {
            // Drawn from the lowest Order up, so higher ones cover lower ones. A layer's texture
            // is no longer needed once it is drawn.
            collage.DrawStretched(layer.Texture);
            layer.Texture.Destroy();
        }
        var stamp = collage.Read();
        var picture = Studio.UprightCopy(stamp);
        stamp.Destroy();
        return picture;
    }
}
