using Tesmira.Worlds;
using Position = Nobrin.Tesmira.MultiGame.Dunmere.Protobuf.SyncMediaDataMessage;
using Status = Nobrin.Tesmira.MultiGame.World.Protobuf.WorldLiteVideoPlayerStatus;

namespace Tesmira.Desktop;

/// <summary>Journey steps for a world's screens, posters and web boards, by their names. Points on pages are fractions from the upper left.</summary>
internal static class WorldMediaSteps
{
    /// <summary>A browser on a busy machine starts slowly.</summary>
    private const float TimeoutSeconds = 120;

    private const int FrameRate = 30;

    /// <summary>The bits of the frame's number in a film's lower edge, and how bright one is at least that is set.</summary>
    private const int FrameBits = 12;
    private const int MinBlue = 12;

    private static Container World => Container.Of(App.Scene.Get<WorldStage>()!.Owner);

    /// <summary>The owner closes the world to visitors, and sends out those who are in it.</summary>
    [Step("no-visitors")]
    public static async Task NoVisitors(Journey journey)
    {
        var config = await journey.UntilAsync(static () => World.Resolve<DunmereMatchConfig>());
        config.AllowVisitor.Value = false;
    }

    /// <summary>Turns the camera: 0 looks along +Z, 90 along +X. In a room it may still be on its way to somebody who has come.</summary>
    [Step("face")]
    public static Task Face(Journey journey, float degrees) =>
        Expect(
            journey,
            () =>
            {
                var camera = App.Scene.MainCamera!.Owner;
                var faces = MathF.Abs(Rotations.Difference(camera.Angles.Y, degrees)) < 1;
                if (!faces)
                    World.Resolve<WorldCameraManager>().SetAngle(new(4, degrees));
                return faces;
            },
            static () => App.Scene.MainCamera!.Owner.Angles
        );

    /// <summary>The film is playing: the frame numbers in it increase.</summary>
    [Step("film-plays")]
    public static async Task FilmPlays(Journey journey, string screen)
    {
        var first = await journey.UntilAsync(() => FrameOn(screen), TimeoutSeconds);
        await Expect(journey, () => FrameOn(screen) != first && Below<MediaPlayer>(screen).IsPlaying, () => FrameOn(screen));
    }

    [Step("film-rests")]
    public static Task FilmRests(Journey journey, string screen) =>
        Expect(journey, () => Below<MediaPlayer>(screen).IsPaused, static () => "playing");

    /// <summary>All of the film is in the picture.</summary>
    [Step("film-whole")]
    public static Task FilmWhole(Journey journey, string screen)
    {
        var film = Below<ViewTarget>(screen).Owner;
        Vector3[] corners = [new(-0.5f, -0.5f, 0), new(0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, 0.5f, 0)];
        return Expect(journey, () => corners.All(IsSeen), () => App.Scene.MainCamera!.Owner.Position);

        bool IsSeen(Vector3 corner) =>
            App.Scene.MainCamera is { } camera && camera.IsInPicture(camera.ToScreen(Vector3.Transform(corner, film.LocalToWorld)));
    }

    /// <summary>Puts this device's player half a film away from where it is, as a long stall would.</summary>
    [Step("film-slips")]
    public static async Task FilmSlips(Journey journey, string screen)
    {
        var player = Below<MediaPlayer>(screen);
        await Expect(journey, () => player is { IsPlaying: true, IsSeeking: false }, static () => "not playing");
        player.Seek((player.Time + player.SeekableRange.End / 2) % player.SeekableRange.End);
        await Expect(journey, () => !player.IsSeeking, static () => "seeking");
    }

    /// <summary>When the owner's next position arrives, the frame on the screen is within so many seconds of it.</summary>
    [Step("film-in-step")]
    public static async Task FilmInStep(Journey journey, string screen, float seconds)
    {
        var last = OwnerTime();
        var off = float.NaN;
        await Expect(journey, IsInStep, () => $"{off} s off");

        bool IsInStep()
        {
            var now = OwnerTime();
            if (now == last)
                return false;
            last = now;
            off = MathF.Abs((float)FrameOn(screen) / FrameRate - now);
            return off < seconds;
        }

        float OwnerTime() =>
            Named(screen).GetBelow<WorldScreenPlayer>() is { } player
                ? Position.Parser.ParseFrom(player.GetData()).SeekTime
                : Status.Parser.ParseFrom(Below<WorldLiteVideoOwner>(screen).GetData()).Time;
    }

    /// <summary>The poster shows a texture of this width.</summary>
    [Step("poster")]
    public static Task Poster(Journey journey, string name, int width)
    {
        return Expect(journey, () => Width() == width, () => Width());

        int? Width() => Named(name).Find("Paper")!.Require<Renderer>().OwnValues().GetTexture("_MainTex")?.Width;
    }

    /// <summary>The board shows a loaded page whose address ends like this; "none" for one that is closed.</summary>
    [Step("page")]
    public static Task Page(Journey journey, string board, string address)
    {
        return Expect(journey, () => Shown().EndsWith(address, StringComparison.Ordinal), Shown);

        string Shown() =>
            Named(board).GetBelow<WebView>() is not { } view ? "none"
            : IsBlank(view.Owner.Require<TextureImage>().Texture) || view.Owner.Find("LoadingObject")!.Active ? "loading"
            : view.Url;
    }

    /// <summary>The page is scrolled down by a number of pixels between these two.</summary>
    [Step("page-scrolled")]
    public static Task PageScrolled(Journey journey, string board, float least, float most)
    {
        var reading = Below<WebView>(board).ReadScrollAsync();
        var top = float.NaN;
        return Expect(
            journey,
            () =>
            {
                if (reading.IsCompleted)
                {
                    top = reading.Result.Y;
                    reading = Below<WebView>(board).ReadScrollAsync();
                }
                return top >= least && top <= most;
            },
            () => top
        );
    }

    [Step("tap-page")]
    public static async Task TapPage(Journey journey, string board, float x, float y) =>
        await AppDriver.TapAsync(await ReachAsync(journey, board, x, y));

    [Step("drag-page")]
    public static async Task DragPage(Journey journey, string board, float x, float fromY, float toY) =>
        await AppDriver.DragAsync(await ReachAsync(journey, board, x, fromY), PointOn(board, x, toY), 0.3f);

    /// <summary>The point on the screen, once nothing lies over it.</summary>
    private static async Task<Vector2> ReachAsync(Journey journey, string board, float x, float y)
    {
        await Expect(journey, () => Front() is { } front && front.IsBelow(Named(board)), Front);
        return PointOn(board, x, y);

        SceneObject? Front()
        {
            var hits = new List<SceneObject>();
            App.Ui.Hit(PointOn(board, x, y), hits);
            return hits.FirstOrDefault();
        }
    }

    private static Vector2 PointOn(string board, float x, float y)
    {
        var page = Below<WorldWebViewCanvasInstanceHolder>(board).Owner.Rect;
        return page.ToScreen(page.Area.Min + page.Area.Size * new Vector2(x, 1 - y));
    }

    /// <summary>A page takes no input before it has been painted.</summary>
    private static bool IsBlank(Texture? page) => page == null || !((ImageTexture)page).Pixels.ContainsAnyInRange<byte>(0, 200);

    /// <summary>The number of the current frame, which films have in binary in their lower edge.</summary>
    private static int FrameOn(string screen)
    {
        var texture = Below<MediaOutput>(screen).Owner.Require<Renderer>().Overrides!.GetTexture("_MainTex") as ImageTexture;
        if (texture == null || texture != Below<MediaPlayer>(screen).Texture)
            throw new InvalidOperationException($"'{screen}' shows no film.");
        var row = texture.Height * 3 / 100 * texture.Width;
        return Enumerable
            .Range(0, FrameBits)
            .Sum(bit => texture.Pixels[4 * (row + (2 * bit + 1) * texture.Width / (2 * FrameBits)) + 2] > MinBlue ? 1 << bit : 0);
    }

    private static SceneObject Named(string name) =>
        App.Scene.Get<WorldStage>()?.Owner.Find(name) ?? throw new InvalidOperationException($"There is no '{name}'.");

    private static T Below<T>(string name)
        where T : Component => Named(name).GetBelow<T>() ?? throw new InvalidOperationException($"'{name}' shows no {typeof(T).Name}.");

    private static Task Expect(Journey journey, Func<bool> holds, Func<object?> seen) =>
        journey.UntilAsync(() => holds() ? true : throw new InvalidOperationException($"Seen: {seen()}."), TimeoutSeconds);
}
