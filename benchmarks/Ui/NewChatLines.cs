/*
 * Holds a chat at a steady length while its content keeps changing. SetUp fills it through
 * AddLine; BeforeFrame then destroys the first child and calls AddLine once more.
 */
namespace Benchmarks;

/// <summary>A chat of 100 lines with emoji, which flow; each frame brings a new one and takes the oldest.</summary>
public sealed class NewChatLines : Benchmark
{
    private Element _chat = null!;
    /// <summary>
    /// Never starts again, so no two lines have the same words: SetUp uses 0 to 99, and the first
    /// frame adds 100.
    /// </summary>
    private int _lines;

    public override bool Draws => true;

    public override void SetUp()
    {
        _chat = new SceneObject("Chat", new SceneObject("Canvas").Add<Canvas>().Owner).Add<Element>();
        for (var i = 0; i < 100; i++)
            AddLine();
    }

    public override void BeforeFrame()
    {
        _chat.Owner.Children[0].DestroyNow();
        AddLine();
    }

    private void AddLine()
    {
        var line = new SceneObject("Line", _chat.Owner).Add<Element>();
        line.Style.Padding = new(8);
        var name = new SceneObject("Name", line.Owner).Add<LabelElement>();
        (name.Text, name.Style.FontSize) = ("Hanako", 11);
        new SceneObject("Words", line.Owner).Add<LabelElement>().Text =
            $"かわいい！🎉 That is my line number {_lines++}, and it needs more than one of the room there is";
    }
}
