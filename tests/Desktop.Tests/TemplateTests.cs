using Tesmira.Core;

namespace Tesmira.Desktop;

public class TemplateTests
{
    [Fact]
    public void Every_template_fits_the_classes_that_it_names()
    {
        using var app = TestApp.Start(ProgramOptions.Read([]).ForApp().WithAllBundles() with { FirstScene = null, DataFolder = "" });
        var faults = TemplateCheck.Run();
        // The app's end throws the first of them alone.
        TestContext.Current.TestOutputHelper!.WriteLine(string.Join('\n', faults));
        Assert.Empty(faults);
    }
}
