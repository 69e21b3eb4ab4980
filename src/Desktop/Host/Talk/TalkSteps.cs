namespace Tesmira.Desktop;

/// <summary>Journey steps that check the cells of a talk.</summary>
internal static class TalkSteps
{
    /// <summary>The talk shows exactly these cells, from the upper left, such as "ann ben:card:muted". One without "card" shows its avatar.</summary>
    [Step("cells")]
    public static Task Cells(Journey journey, string cells) =>
        journey.UntilAsync(
            () =>
                string.Join(' ', All().Select(Describe)) is var shown && shown == cells
                    ? true
                    : throw new InvalidOperationException($"Cells: {shown}."),
            40
        );

    /// <summary>The microphone meter in this member's cell shows sound.</summary>
    [Step("loud")]
    public static Task Loud(Journey journey, string name) =>
        journey.UntilAsync(() =>
            All().First(cell => NameIn(cell) == name).Find("MicMeter")!.Require<Image>() is { Enabled: true, FillAmount: > 0.3f }
                ? true
                : throw new InvalidOperationException("The meter is down.")
        );

    /// <summary>The members' avatars stand in these slots, the host's first.</summary>
    [Step("slots")]
    public static Task Slots(Journey journey, string slots) =>
        journey.UntilAsync(() =>
            string.Join(' ', All().Select(SlotOf)) is var taken && taken == slots ? true : throw new InvalidOperationException($"Slots: {taken}.")
        );

    private static IEnumerable<SceneObject> All() =>
        App.Scene.GetAll<VosselChatterView>().Select(static cell => cell.Owner).OrderBy(static cell => cell.Require<Canvas>().Order);

    private static string NameIn(SceneObject cell) => cell.Find("NicknameText")!.Require<TextGraphic>().Text;

    private static float SlotOf(SceneObject cell) =>
        cell.Require<VosselChatterView>().Avatar.Value!.Owner.Position.X / -VosselAvatarService.AvatarDistance - 1;

    private static string Describe(SceneObject cell) =>
        NameIn(cell)
        + (cell.Find("ProfileObject")!.Active ? ":card" : "")
        + (cell.Find("Muted")!.Require<Image>().Alpha > 0.5f ? ":muted" : "")
        + (cell.Find("LoadingObject")!.Active || cell.Require<CanvasGroup>().Alpha < 1 ? "…" : "");
}
