using Tesmira.Avatars;
using Tesmira.Content;

namespace Tesmira.Workshop;

/// <summary>A sheet for each garment: on both bodies, from the smallest to the tallest, standing, waving, running and sitting.</summary>
internal sealed class ClothesSheets(ProjectFolder project) : IDisposable
{
    private const int Width = 200;
    private const int Height = 280;

    /// <summary>Until hair and skirts have settled.</summary>
    private const float Settling = .6f;

    /// <summary>Until the body has reached the pose.</summary>
    private const float Moving = .2f;

    private static readonly string[] Categories = ["Tops", "Bottoms", "SetClothes"];
    private static readonly Color Background = new(.87f, .89f, .96f);
    private static readonly float[] Talls = [0, BodySizeChanger.DefaultTall, 1];

    /// <summary>A motion, when it is caught for the first time, and from where it is seen, in degrees.</summary>
    private static readonly (string Motion, AvatarAnimationLayer Layer, float[] Turns)[] Poses =
    [
        ("BaseStandby", AvatarAnimationLayer.FullBody, [14, 200]),
        ("ByeBye", AvatarAnimationLayer.FullBody, [14]),
        ("Run", AvatarAnimationLayer.FullBody, [20, 80]),
        ("Sit", AvatarAnimationLayer.FullBody, [20, 80]),
    ];

    private const int LapSize = 320;

    /// <summary>In metres a second, as in worlds.</summary>
    private const float RunSpeed = 3;
    private const int RunPictures = 10;

    /// <summary>On a seat, getting up and sitting down: how long it takes to the picture, and from where it is seen.</summary>
    private static readonly (string Motion, float Seconds, float[] Turns)[] Laps =
    [
        ("Sit", Settling, [0, 40, 85]),
        ("SitUp", .15f, [30]),
        ("SitUp", .3f, [30]),
        ("SitDown", .3f, [30]),
        ("Swing", Settling, [20]),
    ];

    private readonly Studio _studio = new(project, Width, Height);

    public static IReadOnlyList<string> Kinds(ProjectFolder project) =>
        [.. AvatarItem.ReadAll(project).Where(static item => Categories.Contains(item.Category)).Select(static item => item.Code)];

    public void Save(string code, string folder)
    {
        var items = AvatarItem.ReadAll(project);
        var item = items.First(item => item.Code == code);
        var hair = items.Where(static item => item.Category is "Hair" or "Wig" && !item.IsBlank).ToList();
        // Each garment meets another hair style, so that the sheets together show them all.
        var worn =
            $"{hair[Kinds(project).ToList().IndexOf(code) % hair.Count].Code} Sh0001 {(item.Category == "Bottoms" ? "To0010" : "Bo0004")} {code}";
        var sheet = new Sheet();
        foreach (var body in (string[])["F001", "M001"])
            SaveBody(sheet, body, worn);
        sheet.Save(Path.Combine(folder, $"{code}_{item.Name}.png"));
    }

    public void Dispose() => _studio.Dispose();

    private void SaveBody(Sheet sheet, string body, string worn)
    {
        using var mannequin = _studio.Dress(body, "0002", worn);
        var size = mannequin.Body.Require<BodySizeChanger>();
        var springs = mannequin.Body.Require<SpringManager>();
        foreach (var tall in Talls)
        {
            sheet.BeginRow($"{body}, height {tall}: {worn}");
            size.ApplyBodySize(tall, mannequin.Character.Original);
            foreach (var (motion, layer, turns) in Poses)
            {
                mannequin.Play(_studio.Motion(motion, body), layer);
                _studio.Simulate(Moving);
                springs.GroundHeight = motion == "Sit" ? SpringManager.SeatBelow(mannequin.Character.GetTransform("LeftLeg")!) : 0;
                _studio.Simulate(Settling);
                var middle = new Vector3(0, (mannequin.Head.Y + .25f) / 2, 0);
                foreach (var turn in turns)
                    sheet.Add(_studio.Photograph(middle, 1.95f * size.RootScale.CurrentValue, turn, 6, Background));
            }
        }
        size.ApplyBodySize(BodySizeChanger.DefaultTall, mannequin.Character.Original);
        SaveLaps(sheet, mannequin, body);
        SaveRuns(sheet, mannequin, body);
    }

    /// <summary>What cloth does in a lap, from near.</summary>
    private void SaveLaps(Sheet sheet, Mannequin mannequin, string body)
    {
        var springs = mannequin.Body.Require<SpringManager>();
        var knee = mannequin.Character.GetTransform("LeftLeg")!;
        sheet.BeginRow($"{body}: on a seat, getting up, sitting down, and on a swing");
        _studio.Resize(LapSize, LapSize);
        foreach (var (motion, seconds, turns) in Laps)
        {
            mannequin.Play(_studio.Motion(motion, body), AvatarAnimationLayer.FullBody);
            _studio.Simulate(.02f);
            springs.GroundHeight = SpringManager.SeatBelow(knee);
            _studio.Simulate(seconds);
            foreach (var turn in turns)
                sheet.Add(_studio.Photograph(knee.Position with { X = 0 } + new Vector3(0, .05f, -.1f), .8f, turn, 18, Background));
        }
        _studio.Resize(Width, Height);
    }

    /// <summary>A run through a world, from behind, also on a slow machine.</summary>
    private void SaveRuns(Sheet sheet, Mannequin mannequin, string body)
    {
        var springs = mannequin.Body.Require<SpringManager>();
        springs.UpdateTiming = SpringManagerUpdateTiming.PhysicsStep;
        springs.GroundHeight = 0;
        mannequin.Play(_studio.Motion("Run", body), AvatarAnimationLayer.FullBody);
        using var run = App.Frame.Each(Stage.Fixed).Subscribe(_ => mannequin.Body.Position += RunSpeed * App.Time.FixedStep * mannequin.Body.Forward);
        foreach (var framesPerSecond in (int[])[5, 12, 60])
        {
            sheet.BeginRow($"{body}: running, {framesPerSecond} frames a second");
            for (var i = 0; i < RunPictures; i++)
            {
                _studio.Simulate(.2f, framesPerSecond);
                sheet.Add(_studio.Photograph(mannequin.Body.Position + .8f * Vector3.UnitY, 1.2f, 160 + 40 * (i % 2), 10, Background));
            }
        }
    }
}
