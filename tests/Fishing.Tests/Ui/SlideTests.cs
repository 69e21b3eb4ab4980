/*
 * Loads a wave from a template on disk and lets its two movements overlap, to check that the later
 * one decides whether the screen is covered.
 */
using Engine;

namespace Tesmira.Fishing;

public class SlideTests
{
    private const string Template = """
        <Object name="Wave" anchor="fill">
          <Slide />
          <Object name="SlideImage" anchor="center" size="1000 900" active="false" />
        </Object>
        """;

    [Fact]
    public void A_wave_that_comes_again_before_it_has_gone_covers_the_screen()
    {
        var folder = Directory.CreateTempSubdirectory("slide-tests-").FullName;
        File.WriteAllText(Path.Combine(folder, "Wave.xml"), Template);
        // The template names its component by tag, so the assembly of Slide has to be registered
        // before it is loaded.
        using var app = TestApp.Start(new AppOptions { AssetRoots = [folder], ComponentAssemblies = [typeof(Slide).Assembly] });
        var canvas = new SceneObject("Canvas");
        canvas.Add<Canvas>();
        var slide = App.Assets.Load<ObjectTemplate>("Wave")!.Create(canvas).Require<Slide>();
        app.Finish(slide.SlideIn());
        // Not awaited, so that the wave is only halfway out when it is called back. The end of
        // this older movement must not hide the wave that the newer one has brought in.
        var leaving = slide.SlideOut();
        app.Seconds(Slide.DefaultDuration / 2);
        var coming = slide.SlideIn();
        app.Finish(Task.WhenAll(leaving, coming));
        Assert.True(slide.CoversScreen);
        app.Finish(slide.SlideOut());
        Assert.False(slide.CoversScreen);
        Directory.Delete(folder, recursive: true);
    }
}
