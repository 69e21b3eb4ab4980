namespace Tesmira.Core;

/// <summary>A page of the debug menu: its buttons in groups, one group below the other.</summary>
public sealed class DebugButtonListView : DebugPanel
{
    private readonly List<SceneObject> _buttonLists = [];
    private Action? _close;

    /// <summary>Replaces what the page showed.</summary>
    public void SetupUI(string title, IEnumerable<ButtonInfo> buttons, Action? close, INativeInterfaceOutput nativeInterfaceOutput)
    {
        Title.Text = title;
        InfoText.Text = "";
        _close = close;
        _buttonLists.ForEach(static list => list.DestroyChildren());
        foreach (var button in buttons)
            GetButtonListAtIndex(button.DisplayCategoryIndex).AddButton(button.Name, button.Label, () => Press(button));
        List.Fraction = Vector2.UnitY;

        void Press(ButtonInfo button)
        {
            nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentDebugMenuSelect(button.Label));
            button.Action();
        }
    }

    protected override void Build() { }

    protected override void Close() => _close?.Invoke();

    private SceneObject GetButtonListAtIndex(int index)
    {
        while (_buttonLists.Count <= index)
            _buttonLists.Add(Content.AddGrid(columns: 2));
        return _buttonLists[index];
    }

    /// <param name="Name">The name of the button's object, the same in every language.</param>
    public readonly record struct ButtonInfo(string Name, string Label, Action Action, int DisplayCategoryIndex = 0);
}
