/*
 * Expects both lists of faults that AllTemplates gathers to be empty, and shows their lines when
 * they are not.
 */
namespace Tesmira.Desktop;

public class TemplateTests
{
    [Fact]
    public void Every_template_fits_the_classes_that_it_names() =>
        Assert.True(AllTemplates.Faults.Count == 0, string.Join('\n', AllTemplates.Faults));

    [Fact]
    public void No_two_synchronised_components_of_a_world_share_a_tag() =>
        Assert.True(AllTemplates.SharedSyncTags.Count == 0, string.Join('\n', AllTemplates.SharedSyncTags));
}
