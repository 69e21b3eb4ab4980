/*
 * Starts the app off screen on an empty data folder without a first scene, and expects
 * TemplateCheck to find nothing.
 */
using Tesmira.Desktop;

public sealed class TemplateTests
{
    [Fact]
    public void Every_template_fits_the_components_that_it_names()
    {
        var data = Directory.CreateTempSubdirectory("templates-").FullName;
        using var app = TestApp.Start(ProgramOptions.Read(["--offscreen", "--data", data]).ForApp() with { FirstScene = null });
        Assert.Empty(TemplateCheck.Run());
    }
}
