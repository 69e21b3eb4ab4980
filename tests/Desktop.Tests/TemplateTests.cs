namespace Tesmira.Desktop;

public class TemplateTests
{
    [Fact]
    public void Every_template_fits_the_classes_that_it_names() =>
        Assert.True(AllTemplates.Faults.Count == 0, string.Join('\n', AllTemplates.Faults));
}
