using System.Text.Json;
using Tesmira.Worlds;

namespace Tesmira.Desktop;

/// <summary>Journey steps that check the gifts on stage.</summary>
internal static class GiftSteps
{
    private const float Tolerance = 0.01f;
    private const float WidthOfStand = 0.35f;
    private const float SecondsToStand = 5;
    private static readonly JsonSerializerOptions WithFields = new() { IncludeFields = true };

    private static GiftController[] Gifts =>
        [.. App.Scene.Get<GiftManager>()!.GetAllGiftControllers().Where(gift => gift.Owner.ActiveInScene).OrderBy(gift => gift.SyncData.EntityId)];

    private static IEnumerable<GiftController> Stands => Gifts.Where(static gift => gift.Status.Gift.MobileType == MobileGiftType.BackGroupStand);

    /// <summary>Beside the users' folders, so that all programs of a journey find it.</summary>
    private static string NotesFile => Path.Combine(HostApp.Current.Options.UserFolder, "..", "gift-places.json");

    private static string StandsFile => Path.ChangeExtension(NotesFile, "stands.json");

    /// <summary>Exactly these gifts are on stage, in ascending order of id: "3x12 42" for twelve of gift 3 and one of gift 42, or "none".</summary>
    [Step("gifts")]
    public static Task Shown(Journey journey, string wanted) =>
        journey.UntilAsync(() =>
        {
            var kinds = Gifts
                .CountBy(gift => gift.Status.Gift.Id)
                .OrderBy(kind => kind.Key)
                .Select(kind => kind.Value == 1 ? $"{kind.Key}" : $"{kind.Key}x{kind.Value}");
            var shown = string.Join(' ', kinds.DefaultIfEmpty("none"));
            return shown == wanted ? true : throw new InvalidOperationException($"Gifts on stage: {shown}.");
        });

    /// <summary>The live has loaded its list of gifts, which clears the stage.</summary>
    [Step("gifts-ready")]
    public static Task Ready(Journey journey) =>
        Until(journey, "The list of gifts has not come.", () => App.Scene.Get<GiftManager>()!.IsInitialized());

    /// <summary>A piece of this name is visible in a gift of this kind.</summary>
    [Step("gift-shows")]
    public static Task Shows(Journey journey, float giftId, string piece) =>
        Until(
            journey,
            "No gift shows that.",
            () =>
                Gifts
                    .Where(gift => gift.Status.Gift.Id == giftId)
                    .SelectMany(gift => gift.GetChildSceneObjects())
                    .Any(part => part != null && part.Name == piece && part.ActiveInScene)
        );

    [Step("gift-worn")]
    public static Task Worn(Journey journey, float giftId, string place) =>
        Until(
            journey,
            "That avatar does not wear it.",
            () => Gifts.Any(gift => gift.Status.Gift.Id == giftId && gift.Owner.GetAbove<AvatarModerator>()?.AvatarType.ToString() == place)
        );

    /// <summary>In a world, all gifts of this kind are in the picture, and beside those whom they would hide.</summary>
    [Step("gift-aside")]
    public static Task Aside(Journey journey, float giftId) =>
        Until(
            journey,
            "It is out of the picture, or hides somebody.",
            () =>
            {
                var bodies = FacesOnScreen.FindBodies().ToList();
                var places = Gifts
                    .Where(gift => gift.Status.Gift.Id == giftId)
                    .Select(static gift => App.Scene.MainCamera!.ToScreen(gift.Owner.Children[0].Position))
                    .ToList();
                return bodies.Count > 0
                    && places.Count > 0
                    && places.TrueForAll(place =>
                        place.Z > 0
                        && place.X > 0
                        && place.X < App.Screen.Width
                        && !bodies.Exists(body => place.X > body.Min.X && place.X < body.Max.X)
                    );
            }
        );

    /// <summary>This many names on gifts are whole in the picture, none before a face or another name.</summary>
    [Step("gift-names-whole")]
    public static Task NamesWhole(Journey journey, int wanted) =>
        Until(
            journey,
            "A name is cut off, or lies over a face or another name.",
            () =>
            {
                var names = SeenThings.FindGiftTexts().ToList();
                var covered = FacesOnScreen.FindBare().Concat(names).ToList();
                return names.Count == wanted
                    && names.TrueForAll(name => name is { X: >= 0, Y: >= 0 } && name.Max.X <= App.Screen.Width && name.Max.Y <= App.Screen.Height)
                    && names.TrueForAll(name => covered.Count(other => other.Overlaps(name)) == 1);
            }
        );

    /// <summary>The middle of such a gift is in the picture, whatever the user looks at.</summary>
    [Step("gift-in-picture")]
    public static Task InPicture(Journey journey, float giftId) =>
        Until(
            journey,
            "It is out of the picture.",
            () =>
                App.Scene.MainCamera is { } camera
                && Gifts.Any(gift =>
                    gift.Status.Gift.Id == giftId
                    && gift.Owner.GetBelow<MeshRenderer>() is { } body
                    && camera.IsInPicture(camera.ToScreen(body.Bounds.Center))
                )
        );

    /// <summary>This many gifts lie on the table in front of the owner. Of some only a piece falls, while the root stays in the air.</summary>
    [Step("gifts-on-table")]
    public static Task OnTable(Journey journey, int wanted)
    {
        var table = App.Scene.Get<GiftTable>()!.Owner;
        return journey.UntilAsync(() =>
        {
            var lying = Gifts.Count(gift => gift.GetChildSceneObjects().Any(piece => piece != null && piece.ActiveInScene && LiesOn(table, piece)));
            return lying == wanted ? true : throw new InvalidOperationException($"On the table lie {lying} of {Gifts.Length} gifts.");
        });
    }

    /// <summary>Waits until the gifts lie still, and stores their positions and states.</summary>
    [Step("note-gifts")]
    public static async Task Note(Journey journey)
    {
        var lastStates = States();
        var since = App.Time.Now;
        await Until(
            journey,
            "The gifts do not come to rest.",
            () =>
            {
                if (!AreAt(lastStates, Tolerance / 5))
                {
                    lastStates = States();
                    since = App.Time.Now;
                }
                return App.Time.Now - since > 1;
            }
        );
        File.WriteAllText(NotesFile, JsonSerializer.Serialize(lastStates));
    }

    [Step("gifts-as-noted")]
    public static Task AsNoted(Journey journey)
    {
        var noted = JsonSerializer.Deserialize<float[]>(File.ReadAllText(NotesFile))!;
        return Until(journey, "The gifts lie elsewhere.", () => AreAt(noted, Tolerance));
    }

    /// <summary>Stores where this device shows the stands, which have their roots elsewhere.</summary>
    [Step("note-stands")]
    public static void NoteStands() => File.WriteAllText(StandsFile, JsonSerializer.Serialize(FindStands(), WithFields));

    /// <summary>This device shows the stands where they were noted, on whichever device.</summary>
    [Step("stands-as-noted")]
    public static Task StandsAsNoted(Journey journey)
    {
        var noted = JsonSerializer.Deserialize<Vector3[]>(File.ReadAllText(StandsFile), WithFields)!;
        return Until(journey, "The stands are elsewhere.", () => Stillness.AreNear(FindStands(), noted, WidthOfStand / 4));
    }

    /// <summary>No stand moves at any moment within this time.</summary>
    [Step("stands-stay")]
    public static async Task StandsStay(float seconds)
    {
        var places = FindStands();
        var end = App.Time.Now + seconds;
        while (App.Time.Now < end)
        {
            if (!Stillness.AreNear(FindStands(), places, Tolerance))
                throw new InvalidOperationException("The stands have moved.");
            await App.Frame.Next();
        }
    }

    /// <summary>In the picture there are so many stands beside each other: none is in another, above it or behind it.</summary>
    [Step("stands-apart")]
    public static Task StandsApart(Journey journey, int wanted) =>
        Until(
            journey,
            "Two stands are at the same place.",
            () =>
            {
                var right = App.Scene.MainCamera!.Owner.Right;
                var places = Stands.Select(stand => Vector3.Dot(stand.Owner.Children[0].Position, right)).Order().ToList();
                return places.Count == wanted && places.Zip(places.Skip(1)).All(static pair => pair.Second - pair.First > WidthOfStand);
            }
        );

    /// <summary>The user walks straight to the nearest stand, which stops them.</summary>
    [Step("bump-into-stand")]
    public static async Task BumpIntoStand(Journey journey)
    {
        var player = App.Scene.GetAll<WorldPlayer>().First(static player => player.IsMyAvatar);
        var places = Stands.Select(static stand => stand.Owner.Children[0].Position).ToList();
        var nearest = places.MinBy(place => WayTo(place).Length());
        var deadline = new Deadline(SecondsToStand);
        while (!deadline.HasPassed)
        {
            var way = WayTo(nearest);
            if (way.Length() < WidthOfStand / 2)
                throw new InvalidOperationException("They walk through it.");
            var seen = Vector3.Transform(Vector3.Normalize(way), Rotations.FromAngles(0, -App.Scene.MainCamera!.Owner.Angles.Y, 0));
            await AppDriver.SteerAsync(new Vector2(seen.X, seen.Z));
        }
        await AppDriver.SteerAsync(Vector2.Zero);
        if (WayTo(nearest).Length() > 2 * WidthOfStand)
            throw new InvalidOperationException("Something else stops them.");

        Vector3 WayTo(Vector3 place) => (place - player.Owner.Position) with { Y = 0 };
    }

    private static Vector3[] FindStands() =>
        [.. Stands.Select(static stand => Vector3.Transform(stand.Owner.Children[0].Position, stand.AvatarStage.WorldToLocal))];

    private static Task<bool> Until(Journey journey, string message, Func<bool> condition) =>
        journey.UntilAsync(() => condition() ? true : throw new InvalidOperationException(message));

    private static bool LiesOn(SceneObject table, SceneObject piece) =>
        Vector3.Transform(piece.Position, table.WorldToLocal) is { X: > -1.5f and < 1.5f, Y: > -0.05f and < 0.4f, Z: > -0.8f and < 1.2f };

    private static bool AreAt(float[] states, float within) =>
        States() is var now && now.Length == states.Length && now.Zip(states).All(pair => Math.Abs(pair.First - pair.Second) < within);

    private static float[] States() =>
        [
            .. Gifts.SelectMany(gift =>
                Enum.GetValues<GiftAttribute>()
                    .Select(attribute => (float)gift.GetStatus(attribute))
                    .Concat([gift.Owner.LocalPosition.X, gift.Owner.LocalPosition.Y, gift.Owner.LocalPosition.Z])
            ),
        ];
}
