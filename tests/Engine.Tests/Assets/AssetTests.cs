/*
 * Checks loading by name and type through App.Assets, using real files in an AssetFolder. The
 * calls go to static App members, so a TestApp has to be started before the first load. Each test
 * declares its folders before the app, so the app is disposed first and the files it reads are
 * deleted after it.
 */
namespace Engine.Tests;

public sealed class AssetTests
{
    private static byte[] Picture(int width = 4)
    {
        var texture = new ImageTexture(width, 2);
        texture.Pixels.Fill(255);
        return texture.Encode(ImageFormat.Png);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_asset_is_found_by_name_and_type(bool zipped)
    {
        using var files = new AssetFolder()
            .With("Look/Cake.gift.xml", """<Sprite texture="Look/Cake.gift.png" border="1 0 1 0" />""")
            .With("Look/Cake.gift.png", Picture())
            .With("Look/Other.png", Picture(3))
            .With("Look/Deep/Far.png", Picture())
            .With("Look/list.csv", "\uFEFFa,b");
        using var app = TestApp.Start(new AppOptions { AssetRoots = [zipped ? files.Zip() : files.Path] });

        var sprite = App.Assets.Load<Sprite>("Look/Cake.gift")!;

        Assert.Equal(new Vector4(1, 0, 1, 0), sprite.Border);
        // The XML names no area, so the sprite covers the whole 4 by 2 picture.
        Assert.Equal(new Rect(0, 0, 4, 2), sprite.Area);
        Assert.Equal("Cake.gift", sprite.Name);
        Assert.Same(sprite.Texture, App.Assets.Load<Texture>("Look/Cake.gift"));
        // With its real extension the PNG itself is loaded as a sprite, so the border from the XML
        // does not apply.
        Assert.Equal(default, App.Assets.Load<Sprite>("Look/Cake.gift.png")!.Border);
        // Cake.gift comes once although an XML and a PNG share that name, and Deep/Far is left out
        // because it lies in a subfolder.
        Assert.Equal(["Cake.gift", "Other"], App.Assets.LoadAll<Sprite>("Look").Select(found => found.Name));
        Assert.Equal("a,b", App.Assets.Load<TextAsset>("Look/list")!.Text);
    }

    [Fact]
    public void A_later_root_replaces_files_of_an_earlier_one()
    {
        using var first = new AssetFolder().With("a.txt", "old").With("b.txt", "kept");
        using var second = new AssetFolder().With("a.txt", "new");
        using var app = TestApp.Start(new AppOptions { AssetRoots = [first.Path, second.Path] });

        Assert.Equal("new", App.Assets.Load<TextAsset>("a")!.Text);
        Assert.Equal("kept", App.Assets.Load<TextAsset>("b")!.Text);
    }

    [Fact]
    public void What_is_missing_or_broken_is_logged_once_and_the_program_goes_on()
    {
        using var files = new AssetFolder().With("Torn.png", Picture()[..40]);
        using var app = files.Start();
        var logged = new List<string>();
        using var _ = App.Log.Written.Subscribe(entry => logged.Add(entry.Message));

        for (var i = 0; i < 2; i++)
        {
            Assert.Null(App.Assets.Load<Texture>("Torn"));
            Assert.Null(App.Assets.Load<Texture>("Nowhere"));
        }

        // Both rounds make the same two failing loads, so logging on each attempt would give an
        // even count. Three shows that the second round does not repeat the first.
        Assert.Equal(3, logged.Count);
        Assert.Contains("There is no Texture at 'Nowhere'.", logged);
        app.ExpectError("Torn.png: ");
    }

    [Fact]
    public void An_atlas_gives_its_sprites_by_name()
    {
        using var files = new AssetFolder()
            .With("Signs.png", Picture())
            .With("Signs.xml", """<SpriteAtlas texture="Signs.png"><Sprites><Sprite name="Coin" area="1 0 2 2" /></Sprites></SpriteAtlas>""");
        using var app = files.Start();

        var atlas = App.Assets.Load<SpriteAtlas>("Signs")!;

        Assert.Equal(new Rect(1, 0, 2, 2), atlas.Find("Coin")!.Area);
        Assert.Null(atlas.Find("Boss"));
    }
}
