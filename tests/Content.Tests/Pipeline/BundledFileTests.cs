/*
 * Runs the real build on small projects and looks at what it reports, caches and puts into
 * bundles. Each test writes its sources into a fresh TestProject, builds, and then reads either
 * the list of faults or the files that were made. A build with several steps reuses the same
 * project, because the cache in its folder is what decides how much is made again.
 */
using System.Text;
using System.Xml.Linq;
using SkiaSharp;

namespace Tesmira.Content;

public sealed class BundledFileTests : IDisposable
{
    /// <summary>
    /// Filled in by string.Format: {0} is the side in pixels and {1} the name of a palette colour.
    /// The literal is not interpolated, so its braces survive until then.
    /// </summary>
    private const string Square =
        """<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="{0}"><rect width="{0}" height="{0}" fill="var(--{1})" /></svg>""";

    private readonly TestProject _project = new();

    [Theory]
    [InlineData("A.model.xml", "<Model>\n<Ball size='1' color='mauve' /></Model>", "no colour \"mauve\"")]
    [InlineData("A.model.xml", "<Model>\n<Ball size='1' colour='red' /></Model>", "Ball has no \"colour\"")]
    [InlineData("A.model.xml", "<Model>\n<Cube /></Model>", "no element Cube")]
    [InlineData("A.model.xml", "<Model>\n<Box size='1 2' /></Model>", "takes 3 numbers")]
    [InlineData("A.model.xml", "<Model>\n<Ball size='0' /></Model>", "above 0")]
    [InlineData("A.model.xml", "<Model>\n<Plate path='M0 0 L1 1' thick='.1' /></Model>", "encloses nothing")]
    [InlineData("A.model.xml", "<Model>\n<Use model='./A.model' /></Model>", "part of itself")]
    [InlineData("A.model.xml", "<Model>\n<Use model='./B.model' /></Model>", "no model ./B.model")]
    [InlineData(
        "A.model.xml",
        "<Model colors='body=red'><Ball size='.1' />\n<Variant name='B' colors='boddy=blue' /></Model>",
        "no colour \"boddy\""
    )]
    [InlineData("A.prefab.xml", "<Object>\n<Image></Object>", "Image")]
    [InlineData("A.prefab.xml", "<Object>\n<Use template='./Gone.prefab' /></Object>", "Nobody makes Assets/Tesmira/AssetBundle/Toys/Gone.prefab")]
    [InlineData("A.prefab.xml", "<Object>\n<LocalisedText key='gone' /></Object>", "the text \"gone\"")]
    [InlineData("A.photo.xml", "\n<Photo model='./Gone.model' />", "no such model")]
    [InlineData("A.svg", "<svg width='1' height='1'>\n<rect fill='var(--mauve)' /></svg>", "no colour \"mauve\"")]
    [InlineData("A.score", "step 0.1, loudness -20\nC5 H5", "An instrument")]
    [InlineData("A.json", "{\n,}", "invalid")]
    [InlineData("A.glsl", "//! shader \"A\"\n#include \"Gone.part.glsl\"", "no file Gone.part.glsl")]
    public void A_faulty_source_is_reported_with_its_file_and_line(string file, string text, string message)
    {
        // Each text has its mistake on the second line, which is why some start with an otherwise
        // pointless line break. The expected place can then be the same for all cases.
        _project.Write("content/bundled/Toys/" + file, text);
        // One mistake must give one fault, without others that merely follow from it.
        var fault = Assert.Single(_project.Build());
        Assert.Contains($"content/bundled/Toys/{file}:2", fault);
        Assert.Contains(message, fault);
    }

    [Fact]
    public void A_model_is_rebuilt_only_when_something_that_it_uses_changes()
    {
        _project.Write("content/bundled/Shaders/Things/Prop.mat.xml", """<Material shader="Engine/Toon" />""");
        _project.Write("content/bundled/Kit/Wheel.model.xml", """<Model><Ball size=".1" color="red" /></Model>""");
        _project.Write("content/bundled/Prefabs/Gift/Cart.model.xml", """<Model><Use model="~/Kit/Wheel.model" /></Model>""");
        _project.Write("content/bundled/Prefabs/Gift/Brick.model.xml", """<Model><Box size=".1" color="blue" /></Model>""");
        Assert.Empty(_project.Build());

        // A new colour that no model uses changes nothing, although the palette file itself is
        // different.
        Assert.Equal(0, MadeAfter(Palette.Table, "name, color\nred, #ff0000\nblue, #0000ff\nlime, #00ff00"));
        // Only red has a new value. Wheel uses it directly and Cart through Wheel, so two are
        // made; Brick is blue and stays.
        Assert.Equal(2, MadeAfter(Palette.Table, "name, color\nred, #aa0000\nblue, #0000ff"));
        var cart = _project.Bundled("Prefabs/Gift/Cart.model.glb");
        // Cart's own text is unchanged, but it contains Wheel and has to follow it.
        Assert.Equal(2, MadeAfter("content/bundled/Kit/Wheel.model.xml", """<Model><Ball size=".2" color="red" /></Model>"""));
        Assert.NotEqual(cart, _project.Bundled("Prefabs/Gift/Cart.model.glb"));

        int MadeAfter(string file, string text)
        {
            var before = Models();
            _project.Write(file, text);
            Assert.Empty(_project.Build());
            return Models() - before;
        }

        // Counts the models in the cache, where a newly made one adds a file and earlier ones
        // stay. The growth is therefore the number of models made by a build.
        int Models() => Directory.GetFiles(_project.Folder.Cache, "*.glb", SearchOption.AllDirectories).Length;
    }

    [Fact]
    public void Each_sprite_of_an_atlas_shows_its_own_picture()
    {
        (string Name, int Size, SKColor Color)[] squares = [("red", 30, SKColors.Red), ("blue", 12, SKColors.Blue), ("white", 20, SKColors.White)];
        foreach (var (name, size, _) in squares)
            _project.Write($"content/bundled/Toys/Signs.atlas/{name}.svg", string.Format(Square, size, name));
        Assert.Empty(_project.Build());

        var atlas = XElement.Parse(Encoding.UTF8.GetString(_project.Bundled("Toys/Signs.atlas.xml")));
        // The attribute holds the full asset path, while Bundled puts the root in front by itself,
        // so the root is cut off here.
        using var texture = SKBitmap.Decode(_project.Bundled(atlas.Attribute("texture")!.Value[AssetPaths.Root.Length..]));
        foreach (var (name, size, color) in squares)
        {
            var area = atlas.Descendants("Item").Single(item => item.Attribute("name")!.Value == name).Attribute("area")!.Value.Split(' ');
            var left = int.Parse(area[0]);
            // The atlas counts rows from the bottom, the bitmap from the top. In a texture 64
            // high, an area that starts at 2 has its lowest row at 61; with a size of 30 its
            // highest is 32.
            var bottom = texture.Height - 1 - int.Parse(area[1]);
            // Two opposite corners suffice to notice a sprite that is shifted, flipped out of its
            // place or cut short.
            Assert.Equal((color, color), (texture.GetPixel(left, bottom), texture.GetPixel(left + size - 1, bottom - size + 1)));
        }
    }

    [Fact]
    public void A_table_becomes_master_data_and_needs_a_template_for_each_row()
    {
        _project.Write("content/tables/gifts.csv", "id, name, free, weight\n7, 007, true, 0.5\n8, Cake, false, 2");
        _project.Write("content/bundled/Prefabs/Gift/Gift0000007.prefab.xml", "<Object />");

        // The id is padded to seven digits to find the template. The table is still written in
        // spite of the fault, as the next check shows.
        Assert.EndsWith("Gift0000008.prefab, which content/tables/gifts.csv:3 needs.", Assert.Single(_project.Build()));
        Assert.Equal(
            """[{"id":7,"name":"007","free":true,"weight":0.5},{"id":8,"name":"Cake","free":false,"weight":2}]""",
            File.ReadAllText(Path.Combine(_project.Folder.Output, "master/gifts.json"))
        );
    }

    public void Dispose() => _project.Dispose();
}
