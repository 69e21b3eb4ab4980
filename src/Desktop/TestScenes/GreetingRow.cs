namespace Tesmira.Desktop.TestScenes;

/// <summary>One line of the list.</summary>
internal sealed class GreetingRow : Component
{
    [Authored]
    private readonly PlainText _words;

    public void Show(string words) => _words.Text = words;
}
