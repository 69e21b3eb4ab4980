namespace Tesmira.Desktop;

/// <summary>Journey steps that check who is on the stage of a live.</summary>
internal static class CollabSteps
{
    private static LiveService Live => MainInstaller.View.Resolve<LiveService>();

    /// <summary>Exactly these users are on stage, the owner first, and all their avatars have loaded.</summary>
    [Step("on-stage")]
    public static Task OnStage(Journey journey, string names) =>
        journey.UntilAsync(() =>
        {
            var shown = string.Join(
                ' ',
                Avatars().Select(avatar => NameOf(avatar) + (avatar.IsLocked.CurrentValue || avatar.IsLoading.CurrentValue ? "…" : ""))
            );
            return shown == names ? true : throw new InvalidOperationException($"On stage: {shown}.");
        });

    /// <summary>The second and the third guest stand behind the others, and high enough to be seen.</summary>
    [Step("back-line-seen")]
    public static Task BackLineSeen(Journey journey) =>
        journey.UntilAsync(() =>
            Avatars()
                .Where(static avatar => avatar.AvatarType is AvatarType.Remote2 or AvatarType.Remote3)
                .All(static avatar => avatar.Controller.Owner.LocalPosition.Y > 0.3f)
                ? true
                : throw new InvalidOperationException("The front row hides the back line.")
        );

    /// <summary>This user's avatar is the one that is turned the furthest from the front.</summary>
    [Step("turned")]
    public static Task Turned(Journey journey, string name) =>
        journey.UntilAsync(() =>
            Avatars().MaxBy(static avatar => MathF.Abs(Rotations.Difference(0, avatar.Controller.RootRotY))) is { } turned
            && NameOf(turned) == name
            && MathF.Abs(Rotations.Difference(0, turned.Controller.RootRotY)) > 5
                ? true
                : throw new InvalidOperationException(
                    $"Turns: {string.Join(", ", Avatars().Select(avatar => $"{NameOf(avatar)} {avatar.Controller.RootRotY}"))}."
                )
        );

    /// <summary>The live's status says that the user may moderate its chat.</summary>
    [Step("moderates")]
    public static Task Moderates(Journey journey) =>
        journey.UntilAsync(() => Live.IsModerator.Value ? true : throw new InvalidOperationException("The user is no moderator."));

    private static IEnumerable<AvatarModerator> Avatars() =>
        App
            .Scene.GetAll<AvatarModerator>()
            .Where(static avatar => avatar.CharacterView != null && avatar.Loader.IsVisible)
            .OrderBy(static avatar => avatar.AvatarType);

    private static string NameOf(AvatarModerator avatar)
    {
        var live = Live;
        var id = avatar.Controller.PumloId;
        return id == live.OnAirMedia?.OwnerPumloId
            ? live.OnAirMedia.OwnerStreamer.Nickname
            : live.CollabUsers.FirstOrDefault(guest => guest.PumloId == id)?.Nickname ?? "?";
    }
}
