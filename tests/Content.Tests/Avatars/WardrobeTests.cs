/*
 * Checks the built avatar parts against each other: head and trunk must share their seam, bottoms
 * must stay under tops, and the heaviest look must keep to its triangle limit. The bundles come
 * from the project's output folder, so the content has to be built beforehand. Each test picks
 * items from the shared list, loads their parts through MeshesOf and measures the meshes. xUnit
 * makes a new instance for each case, so the app starts, fetches the bundle list and shuts down
 * again every time.
 */
namespace Tesmira.Content;

/// <summary>Looks at the finished parts, in the pose in which they are made. Everything must go with everything.</summary>
public sealed class WardrobeTests : IDisposable
{
    private const int MaxTriangles = 45_000;

    /// <summary>
    /// Must stay above Items: static fields are initialised in the order in which they are written,
    /// and ReadAll needs the folder.
    /// </summary>
    private static readonly ProjectFolder Project = ProjectFolder.Find(AppContext.BaseDirectory)!;
    private static readonly IReadOnlyList<AvatarItem> Items = AvatarItem.ReadAll(Project);

    private readonly TestApp _app = TestApp.Start(AppSetup.MakeOptions(typeof(CharacterView).Assembly));
    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    public WardrobeTests()
    {
        App.Bundles.Source = BundlePacker.SourceOf(Path.Combine(Project.Output, ContentOutput.BundleFolder));
        _app.Finish(App.Bundles.UpdateListAsync());
    }

    public void Dispose()
    {
        _unLoader.Dispose();
        _app.Dispose();
    }

    [Theory]
    [InlineData(Original.F001)]
    [InlineData(Original.M001)]
    public void Skin_meets_skin_without_a_gap(Original body)
    {
        var head = PointsOf(body, "Rearhead", Items.Single(item => item.Category == "None" && item.Slots.Contains("Rearhead")));
        var neck = head.Where(point => point.Y < head.Min(other => other.Y) + .0005f).Distinct().ToList();
        // Without a lower limit, an empty rim would let the comparison below pass without
        // comparing anything.
        Assert.InRange(neck.Count, 8, 200);
        // Except compares coordinates exactly, so a trunk has to repeat the points of the rim;
        // even a tiny difference counts as a gap.
        foreach (var top in Wearing("Trunk"))
            Assert.Equal([], neck.Except(PointsOf(body, "Trunk", top)).Select(point => $"{top.Code}: {point}"));
    }

    [Theory]
    [InlineData(Original.F001)]
    [InlineData(Original.M001)]
    public void Tops_hang_over_whatever_is_worn_below(Original body)
    {
        var bottoms = Wearing("Waist")
            .Where(item => item.Category == "Bottoms")
            .Select(item => (item.Code, Girth: GirthOf(body, "Waist", item)))
            .ToList();
        foreach (var top in Wearing("Trunk").Where(item => item.Category == "Tops" && item.Name != "Vest")) // that one is tucked in
        {
            var over = GirthOf(body, "Trunk", top);
            // Heights count in steps of 5 mm. If the lowest step is 165, hem is 167 and the
            // comparison starts at 168, which is .84 m.
            var hem = over.Keys.Min(place => place.Height) + 2; // its edge covers some places only in part
            foreach (var (code, below) in bottoms)
                Assert.Equal(
                    [],
                    from place in below
                    where place.Key.Height > hem && over.TryGetValue(place.Key, out var radius) && place.Value > radius
                    select $"{code} comes out of {top.Code} at {place.Key} by {(place.Value - over[place.Key]) * 1000:0.0} mm"
                );
        }
    }

    [Fact]
    public void The_richest_look_stays_within_its_triangles()
    {
        foreach (var body in (Original[])[Original.F001, Original.M001])
        {
            var slots = Items
                .Where(item => item.Ids.Count > 1 && item is { IsBlank: false, PaintKind: null })
                .SelectMany(item => item.Slots.Select(slot => (Slot: slot, Item: item)));
            // Each place adds its heaviest item, whether or not one look could combine them all,
            // so the sum is an upper limit.
            var max = slots
                .GroupBy(worn => worn.Slot == "Wig" ? "Hair" : worn.Slot) // a wig replaces the hair
                .Sum(place => place.Max(worn => MeshesOf(body, worn.Slot, worn.Item).Sum(Triangles)));
            Assert.InRange(max, 20_000, MaxTriangles);
        }
    }

    private static IEnumerable<AvatarItem> Wearing(string slot) => Items.Where(item => item.Slots.Contains(slot) && !item.IsBlank);

    private static int Triangles(Engine.Mesh mesh) => mesh.Parts.Sum(corners => corners.Length / 3);

    /// <summary>How far cloth reaches out around the hips, by direction and height.</summary>
    private Dictionary<(int Direction, int Height), float> GirthOf(Original body, string slot, AvatarItem item)
    {
        var girth = new Dictionary<(int, int), float>();
        foreach (var mesh in MeshesOf(body, slot, item))
        foreach (var corners in mesh.Parts.SelectMany(part => part.Chunk(3)))
        {
            var a = mesh.Positions[corners[0]];
            var b = mesh.Positions[corners[1]];
            var c = mesh.Positions[corners[2]];
            // Walks a grid of 45 points over the triangle, corners and edges included. The three
            // weights add up to 8, hence the division. Corners alone would leave holes in the map
            // where triangles are large.
            for (var i = 0; i <= 8; i++)
            for (var j = 0; j <= 8 - i; j++)
            {
                var p = ((a * i) + (b * j) + (c * (8 - i - j))) / 8;
                // Sectors are 1/7 radian wide, about 8 degrees, and rows 5 mm high. A point at X
                // 0, Z .15 and Y .9 falls into (0, 180) with a radius of .15.
                var place = ((int)MathF.Floor(MathF.Atan2(p.X, p.Z) * 7), (int)(p.Y * 200));
                if (p.Y is > .80f and < .98f)
                    girth[place] = MathF.Max(girth.GetValueOrDefault(place), new Vector2(p.X, p.Z).Length());
            }
        }
        return girth;
    }

    private List<Vector3> PointsOf(Original body, string slot, AvatarItem item) => [.. MeshesOf(body, slot, item).SelectMany(mesh => mesh.Positions)];

    private IEnumerable<Engine.Mesh> MeshesOf(Original body, string slot, AvatarItem item)
    {
        var name = item.Parts(body.ToString()).Single(part => part.Slot == slot).Name;
        if (slot == "FaceMouth")
            name = $"FM0001_{body}_Neutral_FaceMouth"; // all mouths share it
        var part = _app.Finish(MyResources.LoadAvatarPartAsync(body, slot, name, _unLoader, default));
        Assert.True(part != null, $"{name} is missing.");
        return part.Root.GetAllBelow<SkinnedRenderer>(inactiveToo: true).Select(renderer => renderer.Mesh!);
    }
}
