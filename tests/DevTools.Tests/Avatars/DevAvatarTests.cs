/*
 * Checks the tools that make avatars and item lists for developers, mostly against the real avatar
 * master in the content folder. The avatar tests start an app with the assembly of CharacterView
 * first, and the one on polygons also needs the asset bundles, as it weighs the models. The last
 * two tests need no app: they give small made-up inputs to the keyword list and to the colour
 * check.
 */
namespace Tesmira.DevTools;

public sealed class DevAvatarTests
{
    private static PartsMaster ReadMaster() =>
        new(Api.AvatarMasterResponse.Parser.ParseJson(File.ReadAllText(Path.Combine(AppSetup.ContentFolder, "master", "avatar-master.json"))));

    [Fact]
    public void Random_avatars_fit_their_body_and_take_the_hair_styles_in_turn()
    {
        using var app = TestApp.Start(AppSetup.MakeOptions(typeof(CharacterView).Assembly));
        var presets = DevAvatarUtil.CreateRandomAvatarsOriginal(ReadMaster(), 12, Original.M001);

        // No two parts of an avatar may take the same slot, and an M001 body must not get parts
        // made for F001. Twelve avatars are made, but only the first eight need different hair.
        Assert.All(presets, preset => Assert.Distinct(preset.Parts.Select(part => part.Slot)));
        Assert.All(presets, preset => Assert.DoesNotContain(preset.Parts, part => part.Name.Contains("_F001_")));
        Assert.Distinct(presets.Take(8).Select(preset => Part.GetPartBySlot(Slot.Hair, preset.Parts)!.Name));
        // The skin colour in the JSON must be the texture of the part at the back of the head, or
        // head and body would differ.
        Assert.Equal(Part.GetPartBySlot(Slot.Rearhead, presets[0].Parts)!.Texture, ServerJson.Read<UserAvatar>(presets[0].Json)!.SkinColor);
    }

    [Fact]
    public void Every_item_is_visible_on_one_of_the_covering_avatars()
    {
        using var app = TestApp.Start(AppSetup.MakeOptions(typeof(CharacterView).Assembly));
        var master = ReadMaster();
        var avatars = DevAvatarUtil.GenerateAllPartsCoveredMap(master, 5010, 5340);
        // Hair counts as seen only when the avatar wears no wig or the blank one, since a wig
        // hides it.
        var seen = avatars[Original.F001]
            .SelectMany(parts => parts.Where(part => part.Slot != Slot.Hair || Part.GetPartBySlot(Slot.Wig, parts)?.Name is null or Part.Blank));

        Assert.Empty(avatars[Original.M001]);
        // Both ends of the range, 5010 and 5340, belong to it.
        Assert.Empty(
            master
                .PartsSets.Where(set => set is { OriginalType: Original.F001, Id: >= 5010 and <= 5340 })
                .Select(set => set.Id)
                .Except(seen.Select(part => part.PartsSetId))
        );
    }

    [Fact]
    public void The_avatar_with_the_most_polygons_wears_the_heaviest_item_for_each_slot()
    {
        using var app = TestApp.Start(AppSetup.MakeOptions(typeof(CharacterView).Assembly));
        var bundles = Path.Combine(AppSetup.ContentFolder, "bundles");
        // The last argument is the name of the first folder under Android, so the test follows
        // whatever version of the bundles is there.
        App.Bundles.Source = new BundleSource(
            "main_assets",
            new Uri(bundles),
            Path.GetFileName(Directory.GetDirectories(Path.Combine(bundles, "main_assets", "Android"))[0])
        );
        app.Finish(App.Bundles.UpdateListAsync());
        var all = ReadMaster();
        // Five sets are enough to compare weights, and keep the number of bundles to load small.
        var few = new PartsMaster([.. all.PartsSets.Where(set => set.Id is 5004 or 5005 or 5091 or 6091 or 5100)], all.Parts);

        var parts = app.Finish(DevAvatarUtil.CreateMaxPolygonPartList(few, Original.F001, new AssetBundleMemoryUnLoader()));

        // One set can bring several parts, hence Distinct. The order counts too: 5100 comes before
        // 5091.
        Assert.Equal([5100, 5091], parts.Select(part => part.PartsSetId).Distinct());
    }

    [Fact]
    public void Keywords_are_the_words_of_more_than_five_listed_items()
    {
        // "Ribbon" and "Knit1" occur six times and pass; up to four digits at the end of a word
        // are cut off, so Knit12345 keeps its 1. "Five" occurs seven times, but the blank item and
        // the creator's do not count, and five are too few. "Tops" is left out although it begins
        // every name.
        PartsSet[] sets =
        [
            .. Enumerable.Repeat(new PartsSet { CodeName = "Tops_Ribbon0001_Knit12345" }, 6),
            .. Enumerable.Repeat(new PartsSet { CodeName = "Tops_Five" }, 5),
            new() { CodeName = "Tops_Five_BLANK" },
            new() { CodeName = "Tops_Five", IsCreator = true },
        ];
        Assert.Equal(["Knit1", "Ribbon"], DebugAvatarListUI.MakeKeywordList(sets));
    }

    /// <summary>
    /// Questions are not summed over the colours: #123456 alone raises one and #ffffff two, but
    /// both together raise one.
    /// </summary>
    [Theory]
    [InlineData("#4c4c4c", 0)]
    [InlineData("#123456", 1)]
    [InlineData("#ffffff", 2)]
    [InlineData("#123456 #FFFFFF", 1)]
    [InlineData("#123456 #654321", 0)]
    public void Questionable_closet_colours_need_a_confirmation(string colors, int questions) =>
        Assert.Equal(questions, CreatorUI.ClosetColorWarnings(colors.Split(' ')).Count());
}
