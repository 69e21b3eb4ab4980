/*
 * Starts a live with four avatars on its stage and photographs them into sheets, by emote or by
 * worn gift. Save runs the program and hands its servers to an instance, whose SaveAsync taps the
 * way to the live, brings the guests in, dresses them, and then makes the sheets that were asked
 * for. Everything rests on the order in which Avatars lists the four, since looks, heads and gifts
 * are paired with them by position. Pictures come from a camera made for each shot, and pass to
 * the Sheet, which frees them.
 */
using SkiaSharp;
using Tesmira.Avatars;
using Tesmira.Content;
using Tesmira.LocalServers;
using Tesmira.MiniGames;
using Bone = Tesmira.Avatars.Bone;

namespace Tesmira.Workshop;

/// <summary>Four people on the stage of a live: what they do beside each other, and what gifts look like on them.</summary>
internal sealed class StageSheets : IDisposable
{
    private const string Emotes = "emotes";
    private const string Party = "party";
    private const string Gifts = "gifts";

    /// <summary>What each of the four wears, the user first. The tallest stands in front of the smallest.</summary>
    private static readonly (string Body, float Tall, string Items)[] Guests =
    [
        ("F001", .7f, "Ha0003:6 To0004 Bo0002 Sh0001 AH0001"),
        ("M001", 1, "Ha0002:4 To0007 Bo0004 Sh0001 AH0002"),
        ("F001", .7f, "Ha0004:8 To0005 Bo0002 Sh0002"),
        ("M001", .3f, "Ha0006:3 To0010 Bo0003 Sh0001 AG0001"),
    ];

    /// <summary>Hair of every kind, some of it below a hat.</summary>
    private static readonly string[] Heads =
    [
        "Ha0001:5 AH0003",
        "Ha0002:4 AH0002",
        "Ha0003:6 AH0001",
        "Ha0004:8",
        "Ha0005:7 AG0001",
        "Ha0006:3",
        "Ha0007:2 AH0002",
        "Ha0008:9",
        "Ha0009:4",
        "Ha0010:6",
        "Wi0001:3 AH0001",
        "Wi0003:5",
    ];

    /// <summary>The seconds of an emote that are photographed. Most last two to three.</summary>
    private static readonly float[] Moments = [.4f, .8f, 1.2f, 1.7f];
    /// <summary>
    /// Twelve emotes would give sheets of 5, 5 and 2 rows.
    /// </summary>
    private const int EmotesOnSheet = 5;

    /// <summary>Gifts that stay no longer are acted out, by one person after the other, and not worn.</summary>
    private const int ActSeconds = 30;

    /// <summary>How many metres of the stage are shown: four people with their arms spread.</summary>
    private const float StageHeight = 1.5f;

    /// <summary>
    /// Metres from the camera to the head. The cut planes in PhotographHeadAsync are measured from
    /// it, so they move along when it changes.
    /// </summary>
    private const float HeadDistance = 1.6f;

    /// <summary>From the front, the side and behind: hair hides what is too small for a head only from some of them.</summary>
    private static readonly float[] HeadAngles = [0, 1.4f, 2.7f];

    private readonly Outfit _outfit;
    private readonly string _folder;
    private readonly Bench _bench = new();
    private readonly InProcessServers _servers;
    private readonly IReadOnlyList<AvatarItem> _items;

    private StageSheets(ProjectFolder project, InProcessServers servers, string folder)
    {
        _outfit = new Outfit(project);
        _items = AvatarItem.ReadAll(project);
        _servers = servers;
        _folder = folder;
    }

    public static IReadOnlyList<string> Names => [Emotes, Party, Gifts];

    public static void Save(ProjectFolder project, IReadOnlyList<string> names, string folder) =>
        SheetProgram.Run(
            "375x667",
            async (_, servers) =>
            {
                using var sheets = new StageSheets(project, servers, folder);
                await sheets.SaveAsync(names);
            }
        );

    public void Dispose() => _bench.Dispose();

    /// <summary>
    /// Searched anew at each use, so it follows avatars that come and go; callers that wait inside
    /// a loop copy it to a list first. The order by AvatarType is what pairs the avatars with the
    /// entries of Guests.
    /// </summary>
    private static IEnumerable<AvatarModerator> Avatars =>
        App.Scene.GetAll<AvatarModerator>().Where(static avatar => avatar.CharacterView != null).OrderBy(static avatar => avatar.AvatarType);

    /// <summary>
    /// The live and its guests are set up once and shared by the sheets below, so each part has to
    /// leave the stage as the next one needs it.
    /// </summary>
    private async Task SaveAsync(IReadOnlyList<string> names)
    {
        await _bench.OpenPieceAsync(new Piece("Sheets/Stage", static _ => Task.CompletedTask));
        await _bench.DoAsync("tap ButtonLive", "tap LiveTitleField", "type Sheets", "tap LiveStartButton", "window Live 30", "gifts-ready");
        await InviteAsync();
        if (names.Contains(Emotes))
            await SaveEmotesAsync(Emotes);
        if (names.Contains(Party))
        {
            // The positions hold for both the emotes and the pictures, and are replaced by null
            // before the gifts are photographed.
            await LineUpAsync(PartyLineUp.PositionsFor(Guests.Length), PartyLineUp.Angles);
            await SaveEmotesAsync(Party);
            await LineUpAsync(null, null);
        }
        if (names.Contains(Gifts))
            await SaveGiftsAsync();
    }

    /// <summary>Puts three guests beside the user. They do whatever the user does.</summary>
    private async Task InviteAsync()
    {
        // One fewer than the entries, because the first of them is the user: three guests come,
        // and the wait below is for four unlocked avatars.
        await _bench.DoAsync($"servers guests {Guests.Length - 1}");
        await _bench.WaitForAsync(() => Avatars.Count(static avatar => !avatar.IsLocked.CurrentValue) == Guests.Length);
        foreach (var (avatar, look) in Avatars.ToList().Zip(Guests))
        {
            avatar.SetSource(_bench.Get<AvatarManagerService>().LocalAvatarSource);
            await DressAsync(avatar, look.Body, look.Tall, look.Items);
        }
    }

    /// <summary>
    /// Adds the same background and floor codes to each outfit, so looks differ only in what the
    /// caller passes. It is cancelled when the bench's piece ends.
    /// </summary>
    private Task DressAsync(AvatarModerator avatar, string body, float tall, string items) =>
        avatar.ReloadAvatarDirectAsync(
            new AvatarPartsWithInfo("", 0, _outfit.PartsOf(body, "0002", $"{items} Bg0003 Fl0003", tall)),
            _bench.Lifetime
        );

    private async Task LineUpAsync(Vector3[]? positions, Vector3[]? angles)
    {
        // Takes no time to move them, and then lets half a second pass before the caller
        // photographs.
        _bench.Get<CollabHelperService>().CollabHelper!.SetCustomTransforms(positions, angles, duration: 0, ignorePosY: false);
        await App.Frame.Delay(.5f);
    }

    private async Task SaveEmotesAsync(string name)
    {
        var emotes = _items.Where(static item => item.Category == "AvatarEmote" && !item.IsBlank).Chunk(EmotesOnSheet);
        foreach (var (part, few) in emotes.Index())
        {
            var sheet = new Sheet();
            foreach (var emote in few)
            {
                sheet.BeginRow($"{emote.Code} {emote.Name}");
                // One emote is enough for the whole crowd, since InviteAsync gave the others the
                // user's avatar source.
                await _bench.DoAsync($"emote {emote.Ids[0]}");
                await PhotographCrowdAsync(sheet);
                // With the 1.7 seconds of the last moment, at least 3.2 have passed before the
                // next emote starts, so one that lasts three is over by then.
                await App.Frame.Delay(1.5f);
            }
            sheet.Save(Path.Combine(_folder, $"{name}-{part + 1}.png"));
        }
    }

    /// <summary>All four at each moment, and at the last one also three and two of them.</summary>
    private static async Task PhotographCrowdAsync(Sheet sheet)
    {
        // Moments count from the start of the emote, so each wait is only the difference to the
        // one before: .4, .4, .4 and .5 seconds.
        var passed = 0f;
        foreach (var moment in Moments)
        {
            await App.Frame.Delay(moment - passed);
            passed = moment;
            sheet.Add(await PhotographStageAsync());
        }
        var crowd = Avatars.ToList();
        // Reversed, so the fourth leaves first and then the third. With the four moments that
        // makes six pictures in a row.
        foreach (var leaver in crowd.Skip(2).Reverse())
        {
            leaver.SetVisibility(false);
            sheet.Add(await PhotographStageAsync());
        }
        // Without this, the next emote would be photographed with two people missing.
        crowd.ForEach(static avatar => avatar.SetVisibility(true));
    }

    private async Task SaveGiftsAsync()
    {
        // Women and men stand side by side, so each head comes on both bodies.
        var wardrobe = Heads.SelectMany(static head => new[] { head, head }).Chunk(Guests.Length);
        // Twelve heads, each twice, make 24 and so six sheets of four. On the first, guests one
        // and two wear "Ha0001:5 AH0003", and three and four wear "Ha0002:4 AH0002".
        foreach (var (part, heads) in wardrobe.Index())
        {
            // Keeps each guest's body and height but not the items, so hair, hat and gift are what
            // changes from sheet to sheet.
            foreach (var (avatar, (body, tall, _), head) in Avatars.ToList().Zip(Guests, heads))
                await DressAsync(avatar, body, tall, $"{head} To0004 Bo0004 Sh0001");
            var sheet = new Sheet();
            // A gift of exactly 30 seconds is left out, one of 31 is shown.
            foreach (var gift in _servers.Get<GiftCatalogue>().All.Where(static gift => gift.IsWorn && gift.MobileExpireSecond > ActSeconds))
            {
                sheet.BeginRow($"{gift.Id} {gift.Name.Split('|')[0]}: {string.Join(", ", heads)}");
                await GiveToAllAsync(gift);
                // Four people from three angles give twelve pictures in a row, grouped by person.
                foreach (var avatar in Avatars.ToList())
                foreach (var angle in HeadAngles)
                    sheet.Add(await PhotographHeadAsync(avatar, angle));
                // Must be gone before the next gift: GiveToAllAsync waits for exactly four of them
                // in the scene, and four left over would make eight, for which the wait never
                // ends.
                foreach (var worn in App.Scene.GetAll<GiftController>().ToList())
                    worn.DestroyForce();
            }
            sheet.Save(Path.Combine(_folder, $"{Gifts}-{part + 1}.png"));
        }
    }

    /// <summary>
    /// Gives one gift for each avatar, waits until all are listed, assigns them one by one, and
    /// returns when as many are in the scene.
    /// </summary>
    private async Task GiveToAllAsync(GiftKind gift)
    {
        var gifts = App.Scene.Get<GiftManager>()!;
        await _bench.DoAsync($"servers gift ann {gift.Id} {Guests.Length}");
        await _bench.WaitForAsync(() => gifts.EquipGiftList.Count == Guests.Length);
        // Walks a copy, so that the loop does not depend on what ChooseWearer does to the list.
        foreach (var (status, avatar) in gifts.EquipGiftList.ToList().Zip(Avatars))
            gifts.ChooseWearer(status, avatar.Controller.PumloId);
        await _bench.WaitForAsync(() => App.Scene.GetAll<GiftController>().Count() == Guests.Length);
        await App.Frame.Delay(.6f);
    }

    private static Task<SKBitmap> PhotographHeadAsync(AvatarModerator avatar, float angle)
    {
        var character = avatar.CharacterView!;
        // Aims a little above the bone, so that hats and high hair stay in the picture.
        var head = character.GetTransform(Bone.Head)!.Position + new Vector3(0, .12f, 0);
        return PhotographAsync(
            240,
            240,
            camera =>
            {
                // Turns the character's forward direction about the vertical axis: 0 puts the
                // camera before the face, 1.4 (about 80 degrees) beside it, and 2.7 (about 155)
                // almost behind.
                var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, angle);
                camera.Owner.Position = head + Vector3.Transform(character.Transform.Forward, turn) * HeadDistance;
                camera.Owner.LookAt(head);
                // At 1.6 metres, 22 degrees show about 2 * 1.6 * tan(11°) = .62 metres.
                camera.FieldOfView = 22;
                // Cuts out those in front and behind, but no brim.
                camera.Near = HeadDistance - .27f;
                camera.Far = HeadDistance + .27f;
            }
        );
    }

    /// <summary>From where the live's viewers see it, but nearer.</summary>
    private static Task<SKBitmap> PhotographStageAsync() =>
        PhotographAsync(
            240,
            240,
            static camera =>
            {
                var heads = Avatars.Select(static avatar => avatar.CharacterView!.GetTransform(Bone.Head)!.Position).ToList();
                // The mean of the head positions, lowered a little, so the view stays centred
                // wherever the four stand.
                var middle = heads.Aggregate(static (sum, head) => sum + head) / heads.Count - new Vector3(0, .1f, 0);
                camera.Owner.Position = App.Scene.MainCamera!.Owner.Position;
                camera.Owner.LookAt(middle);
                // The angle under which StageHeight fills the picture from this distance: at 3
                // metres, 2 * atan(.75 / 3) is about 28 degrees. It needs the camera's position,
                // so that is set first.
                camera.FieldOfView = float.RadiansToDegrees(2 * MathF.Atan(StageHeight / 2 / Vector3.Distance(middle, camera.Owner.Position)));
            }
        );

    /// <summary>
    /// Renders one frame with a camera of its own and returns a bitmap that the caller owns. The
    /// main camera must exist, as its layers are taken over.
    /// </summary>
    private static async Task<SKBitmap> PhotographAsync(int width, int height, Action<Camera> place)
    {
        var camera = new SceneObject("Photographer").Add<Camera>();
        var target = new RenderTarget(width, height, depthBits: 24);
        camera.LayerSet = App.Scene.MainCamera!.LayerSet;
        camera.Clear = CameraClear.Color;
        camera.Background = new Color(.87f, .89f, .96f);
        camera.Target = target;
        place(camera);
        // The new camera has to take part in a whole frame before its target holds a picture, so
        // this goes on to the next frame and then to its end.
        await App.Frame.Next();
        await App.Frame.Yield(Stage.EndOfFrame);
        // The target and the texture are freed as soon as the bitmap is made, since hundreds of
        // these may be taken in one run.
        var photo = ImageTexture.CopyOf(target);
        var picture = Studio.UprightCopy(photo);
        photo.DestroyNow();
        camera.Owner.DestroyNow();
        target.DestroyNow();
        return picture;
    }
}
