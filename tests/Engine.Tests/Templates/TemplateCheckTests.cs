/*
 * Checks the faults that TemplateCheck.Run reports for template files. Each test writes small XML
 * files into an AssetFolder, starts an app on them and compares the faults, with their file and
 * line where these matter. The same faults must show up as logged errors, which ExpectError checks
 * at the end. The class names in the XML refer to the components and data classes declared for the
 * template tests.
 */
namespace Engine.Tests;

public sealed class TemplateCheckTests
{
    /// <summary>
    /// Each row has a single fault, since Assert.Single rejects a second one. That is why rows
    /// about other members of Room put a Lamp on the same object and name it with ".": otherwise
    /// the missing ceiling lamp would be reported as well. In the last row the message comes from
    /// the exception that the setter of Unsteady throws.
    /// </summary>
    [Theory]
    [InlineData("""<Object><Lump /></Object>""", "There is no class 'Lump'.")]
    [InlineData("""<Object><Tariff /></Object>""", "'Tariff' is no Component.")]
    [InlineData("""<Object><Twin /></Object>""", "Several classes are called 'Twin'; name it with its namespace.")]
    [InlineData("""<Lump />""", "There is no class 'Lump'.")]
    [InlineData("""<Object><Lamp watts="1" /></Object>""", "Lamp has no 'watts', or has it twice.")]
    [InlineData("""<Object><Lamp power="much" /></Object>""", "'much' is no Single.")]
    [InlineData("""<Object><Lamp tint="reddish" /></Object>""", "'reddish' is no Color.")]
    [InlineData("""<Object anchor="middle" />""", "'middle' is no anchor of an object.")]
    [InlineData("""<Object layer="Moon" />""", "'Moon' is no layer of an object.")]
    [InlineData("""<Object colour="red" />""", "An object has no attribute 'colour'.")]
    [InlineData("""<Object><Room /></Object>""", "Room needs a Lamp on an object 'CeilingLamp' below it.")]
    [InlineData("""<Object><Room ceilingLamp="Wall/Lamp" /></Object>""", "There is no Lamp at 'Wall/Lamp'.")]
    [InlineData("""<Object><Lamp /><Room ceilingLamp="." tariff="Rooms/Winter" /></Object>""", "There is no Tariff at 'Rooms/Winter'.")]
    [InlineData(
        """<Object><Lamp /><Room ceilingLamp="."><Guest><Object /></Guest></Room></Object>""",
        "A file of its own holds the ObjectTemplate. Name that here."
    )]
    [InlineData("""<Object><Use template="Nowhere" /></Object>""", "There is no template 'Nowhere'.")]
    [InlineData("""<Object><Use template="Broken" /></Object>""", "The template 'Broken' is part of itself.")]
    [InlineData("""<Object><Unsteady height="-1" /></Object>""", "It would fall.")]
    public void Each_fault_is_reported_with_its_file_and_line(string line, string message)
    {
        using var files = new AssetFolder().With("Broken.xml", "<!-- first line -->\n" + line);
        using var app = files.Start();

        Assert.Equal(new TemplateFault("Broken.xml", 2, message), Assert.Single(TemplateCheck.Run()));

        app.ExpectError($"Broken.xml(2): {message}");
    }

    [Fact]
    public void Missing_requirements_of_a_class_are_reported_too()
    {
        // The file meets half of several requirements, so that only the missing half may be
        // reported: the animator has the state On and the trigger Press but not Broken and Kick,
        // and the element has the class Bright but not Dark. Three positions break the count of 2,
        // and two labels do not match the three positions.
        using var files = new AssetFolder()
            .With(
                "Wall.xml",
                """<Object><Switch positions="1 2 3" labels="on off" /><Animator controller="Press" /><Element class="Wide Bright" /></Object>"""
            )
            .With("Press.xml", """<AnimatorController><Trigger name="Press" /><Layer name="All"><State name="On" /></Layer></AnimatorController>""");
        using var app = files.Start();

        var faults = TemplateCheck.Run();

        // Sorted by ordinal value, so the test does not depend on the order in which the
        // requirements are checked.
        Assert.Equal(
            [
                "Switch needs 2 in 'Positions', but there are 3.",
                "Switch needs a Lamp beside it.",
                "Switch needs a Lamp on an object 'Plug' below it.",
                "Switch needs an animator with the state 'Broken' beside or below it.",
                "Switch needs an animator with the trigger 'Kick' beside or below it.",
                "Switch needs an element of the class 'Dark' below it.",
                "Switch needs as many in 'Labels' as in 'Positions', but there are 2 and 3.",
            ],
            faults.Select(fault => fault.Message).Order(StringComparer.Ordinal)
        );
        foreach (var fault in faults)
            app.ExpectError(fault.Message);
    }

    [Fact]
    public void An_invalid_XML_file_is_reported_and_the_others_load()
    {
        // Lamp is still open when Object closes on the second line, so the XML parser fails there.
        using var files = new AssetFolder().With("A.xml", "<Object>\n<Lamp></Object>").With("B.xml", "<Object />");
        using var app = files.Start();

        Assert.Null(App.Assets.Load<ObjectTemplate>("A"));
        Assert.NotNull(App.Assets.Load<ObjectTemplate>("B"));
        // The fault is still reported after Load has already returned null for the file, and by
        // each of two runs.
        Assert.Equal(("A.xml", 2), (TemplateCheck.Run()[0].Path, TemplateCheck.Run()[0].Line));

        app.ExpectError("A.xml(2)");
    }
}
