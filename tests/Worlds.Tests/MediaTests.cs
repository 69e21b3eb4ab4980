/*
 * Checks the rules by which web pages, programs and pictures are chosen. Most tests feed a table
 * of cases to a selection method and need no scene. The atlas test builds a real poster, repacks
 * the atlas three times and reads back the pixels to which the poster's mesh points.
 */
namespace Tesmira.Worlds;

public sealed class MediaTests
{
    /// <summary>
    /// Scheme, host and port must match as a whole. Letter case and the default port 443 make no
    /// difference, but a longer host or one that follows a user name before "@" is another site.
    /// </summary>
    [Theory]
    [InlineData("https://a.example", WhiteListType.DisPlayable)]
    [InlineData("HTTPS://A.example:443/news?x=1", WhiteListType.DisPlayable)]
    [InlineData("https://a.example/private/1", WhiteListType.NotDisplayable)]
    [InlineData("https://a.example/news/../%70rivate/1", WhiteListType.NotDisplayable)]
    [InlineData("https://a.example.evil.example/", null)]
    [InlineData("https://a.example@evil.example/", null)]
    [InlineData("https://a.example:8443/", null)]
    [InlineData("http://a.example/", null)]
    [InlineData("file:///etc/passwd", null)]
    [InlineData("", null)]
    [InlineData("about:blank", WhiteListType.NotShareable)]
    public void The_first_white_list_entry_that_matches_an_address_decides(string url, WhiteListType? type)
    {
        // Order matters: the private path stands before its site and so wins.
        // "/news/../%70rivate/1" has to be resolved to "/private/1" before it is compared. The
        // file and empty entries must match nothing, and about:blank gets its answer without any
        // entry.
        var settings = new WorldWebViewInfoResponse(
            WhiteList:
            [
                new(WhiteListType.NotDisplayable, "https://a.example/private/"),
                new(WhiteListType.DisPlayable, "https://a.example"),
                new(WhiteListType.DisPlayable, "file:///"),
                new(WhiteListType.DisPlayable, ""),
            ]
        );
        Assert.Equal(type, settings.GetWhiteListInfo(url)?.WhiteListType);
    }

    /// <summary>
    /// Each row holds a name and its two time limits, and both limits are exclusive: B 10 20 is off
    /// at 10 and at 20. A 0 0 has no end and gives way to a timed program wherever it stands;
    /// between two timed ones the later row wins.
    /// </summary>
    [Theory]
    [InlineData("A 0 0, B 10 20", 15, "B")]
    [InlineData("A 0 0, B 10 20", 20, "A")]
    [InlineData("B 10 20, A 0 0", 15, "B")]
    [InlineData("B 10 20, A 0 30", 15, "A")]
    [InlineData("B 10 20", 10, null)]
    public void The_time_table_gives_the_last_program_that_is_on(string table, long moment, string? url)
    {
        var programs = table
            .Split(", ")
            .Select(row => row.Split(' '))
            .Select(row => new LiveScreenPlayer.ProgramInfo(long.Parse(row[1]), long.Parse(row[2]), row[0], default));
        Assert.Equal(url, LiveScreenPlayer.Choose(programs, moment)?.Url);
    }

    /// <summary>
    /// Equal priorities keep the order of the list unless one picture is near: b then overtakes a,
    /// but not c. The negative priority of d keeps it out, even with room to spare, until it is
    /// near.
    /// </summary>
    [Theory]
    [InlineData("nothing", 2, "c a")]
    [InlineData("b", 2, "c b")]
    [InlineData("nothing", 9, "c a b")]
    [InlineData("d", 9, "c a b d")]
    public void Pictures_load_by_priority_and_then_by_nearness(string near, int capacity, string loaded)
    {
        WorldUrlTextureManager.UrlTextureInfo[] images =
        [
            new("a", Priority: 5),
            new("b", Priority: 5),
            new("c", Priority: long.MaxValue),
            new("d", Priority: -3),
        ];
        var selected = WorldUrlTextureManager.Select(images, id => id == near ? 4 : float.PositiveInfinity, 10, capacity);
        Assert.Equal(loaded, string.Join(' ', selected.Select(image => image.Id)));
    }

    /// <summary>
    /// The cases fit a squared range of 100 times the area in hundreds, rounded and at least 1.
    /// Thus 149 gives 100, while 150 and 250 both give 200, as 2.5 rounds to the even 2. The limit
    /// itself is out of range.
    /// </summary>
    [Theory]
    [InlineData(0, 99, true)]
    [InlineData(149, 100, false)]
    [InlineData(150, 199, true)]
    [InlineData(250, 200, false)]
    public void A_larger_page_opens_from_further_away(float area, float squaredDistance, bool isInRange) =>
        Assert.Equal(
            isInRange,
            WorldWebViewCameraRangeInstance.IsInRange(new(LoadRangeThreshold: 10, AddRangeCanvasSize: 100), new(area, 1), squaredDistance)
        );

    [Fact]
    public void A_surface_keeps_its_picture_when_the_atlas_is_packed_anew()
    {
        using var yard = new TestYard();
        using var atlas = new WorldUrlTextureAtlas();
        var poster = App.Assets.Load<ObjectTemplate>("Poster")!.Create();
        var target = poster.Require<WorldUrlTextureTarget>();
        var renderer = poster.Require<MeshRenderer>();
        target.Setup();
        // Shade 50 comes first, second and last in turn, so its place in the input changes with
        // each packing.
        foreach (
            var shades in (byte[][])
                [
                    [50, 200],
                    [200, 50, 90],
                    [90, 10, 20, 30, 50],
                ]
        )
        {
            atlas.Update(64, [.. shades.Select(shade => ($"{shade}", "low"))], [.. shades.Select(Plain)]);
            // The same mesh is mapped again in each round, so the new mapping must not build on
            // the coordinates left by the previous one.
            target.SetTexture(atlas.Texture!, atlas.GetUV("50")!.Value);
            var side = atlas.Texture!.Width;
            // Turns each corner into a pixel index, with four bytes per pixel and the width used
            // for both axes. A corner that strayed into a neighbour would show another shade.
            Assert.All(renderer.Mesh!.Uvs, uv => Assert.Equal(50, atlas.Texture.Pixels[4 * ((int)(uv.Y * side) * side + (int)(uv.X * side))]));
        }

        static ImageTexture Plain(byte shade)
        {
            var picture = new ImageTexture(20, 100);
            picture.Pixels.Fill(shade);
            return picture;
        }
    }
}
