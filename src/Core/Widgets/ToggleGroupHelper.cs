namespace Tesmira.Core;

public static class ToggleGroupHelper
{
    /// <summary>The place in the list of the toggle that is on, now and after each choice.</summary>
    public static Observable<int> SetupEvent(this ToggleGroup toggleGroup, IReadOnlyList<Toggle> toggles) =>
        toggles
            .Select(toggle => toggle.Changed)
            .Merge()
            .Where(static isOn => isOn)
            .Select(_ => toggles.Index().FirstOrDefault(entry => entry.Item == toggleGroup.Selected, (-1, null!)).Index);
}
