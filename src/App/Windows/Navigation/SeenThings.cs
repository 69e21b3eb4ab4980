namespace Tesmira.Features;

/// <summary>A portrait of the user, which messages leave free like a text.</summary>
public interface IPortrait;

/// <summary>A spot in the scene on which the user keeps an eye, such as a float that a fish may take at any moment.</summary>
public interface IWatchedSpot
{
    /// <summary>A box in render pixels; null while there is nothing to watch.</summary>
    Rect? OnScreen { get; }
}

/// <summary>What the user looks at and uses in this moment, for a message that must lie over some of the window.</summary>
public static class SeenThings
{
    /// <summary>The weight of a face.</summary>
    public const float Face = 4;

    /// <summary>What only makes a place near by better, for a message that may cover hair.</summary>
    private const float Hair = 0.05f;

    /// <summary>A question, a menu, the emotes around the user's finger, or the field in which they write.</summary>
    private const float Asked = 4;

    /// <summary>A spot that the user watches for a game.</summary>
    private const float Watched = 4;

    /// <summary>The stick under the user's thumb.</summary>
    private const float Held = 3;

    /// <summary>The weight of a button or a text.</summary>
    public const float Usual = 1;

    /// <summary>A control of this part of the window's height is no button, but the stage or a page.</summary>
    private const float MaxControl = 0.5f;

    /// <summary>A background of this part of the window's height is that of a page, a panel or a card.</summary>
    private const float MinPaper = 0.09f;

    /// <summary>A message's least distance from the window's edges, and from all else if there is room.</summary>
    private const float Margin = 8;

    /// <summary>Moves a message beside what is seen, as far as the window has room. Returns whether it wasn't there already.</summary>
    /// <param name="usual">Its position if nothing were there.</param>
    /// <param name="distance">From the things if there is room, and from the window's edges if that is more than the usual margin.</param>
    public static bool MakeRoom(SceneObject message, Vector2 usual, IReadOnlyCollection<SeenThing> things, float distance = Margin)
    {
        var pixelsPerUnit = PixelsPerUnitAround(message);
        var edge = Math.Max(0, Margin - distance) * pixelsPerUnit;
        var window = new Rect(edge, edge, App.Screen.Width - 2 * edge, App.Screen.Height - 2 * edge);
        var margin = new Vector2(distance * pixelsPerUnit);
        var area = AreaAt(message, usual);
        var room = new Rect(area.X - margin.X, area.Y - margin.Y, area.Width + 2 * margin.X, area.Height + 2 * margin.Y);
        var way = LeastCover.FindPlace(room, things, window).Min + margin - message.Rect.OnScreen().Min;
        message.Rect.Position += way / pixelsPerUnit;
        return way.Length() >= margin.X;
    }

    /// <summary>The box in render pixels that the message would fill at this position.</summary>
    public static Rect AreaAt(SceneObject message, Vector2 position)
    {
        var now = message.Rect.OnScreen();
        var corner = now.Min + (position - message.Rect.Position) * PixelsPerUnitAround(message);
        return now with { X = corner.X, Y = corner.Y };
    }

    private static float PixelsPerUnitAround(SceneObject message) => message.Parent!.Rect.OnScreen().Width / message.Parent.Rect.Area.Width;

    /// <summary>Boxes in render pixels.</summary>
    /// <param name="message">It isn't in its own way.</param>
    /// <param name="withBodies">Whether also whole people. If not, the message may also cover hair, rather than go far.</param>
    public static List<SeenThing> FindAround(SceneObject message, bool withBodies = true)
    {
        var drawn = FindDrawn(message);
        var pages = FindPages(drawn);
        var contents = drawn.Where(static one => one.Text.Length > 0 || one.Graphic.Owner.Get<IPortrait>() != null);
        var controls = drawn
            .GroupBy(static one => one.Graphic.Owner.GetAbove<Control>())
            .Where(static control => control.Key != null)
            .Select(static control => control.First() with { Area = DrawnGraphic.CutByMasks(control.Key!.Owner, control.Key.Owner.Rect.OnScreen()) });
        return
        [
            .. FindQuestions(message),
            .. FindFaces(drawn, pages)
                .SelectMany<Rect, SeenThing>(face => withBodies ? [new(face, Face)] : [new(FacesOnScreen.WithoutHair(face), Face), new(face, Hair)]),
            .. FindInScene(withBodies).Where(thing => !pages.Exists(page => Covers(page, thing.Area))),
            .. from one in contents.Concat(controls)
            where one.Area.Height < App.Screen.Height * MaxControl
            where !IsHidden(one, one.Area, pages)
            select new SeenThing(one.Area, Usual),
        ];
    }

    /// <summary>For a message that may cover buttons, texts and hair for a while, but no sheet that dims the rest. Boxes in render pixels.</summary>
    /// <inheritdoc cref="FindAround"/>
    /// <param name="withHair">Whether a message should leave heads free as a whole, up to the tips of hats and ears.</param>
    public static List<SeenThing> FindFacesAndQuestions(SceneObject message, bool withHair)
    {
        var drawn = FindDrawn(message);
        var sheets = FindSheets(drawn);
        // What is only dimmed can still be seen.
        List<DrawnGraphic> covers = [.. FindPages(drawn).Where(static page => !page.IsVeil), .. sheets];
        var portraits = drawn.Where(one => one.Graphic.Owner.Get<IPortrait>() != null && !IsHidden(one, one.Area, covers));
        return
        [
            .. FindQuestions(message),
            .. sheets.Select(static sheet => new SeenThing(sheet.Area, Asked)),
            .. FindFaces(drawn, covers, withHair).Select(face => new SeenThing(withHair ? face : FacesOnScreen.WithoutHair(face), Face)),
            .. portraits.Select(static one => new SeenThing(one.Area, Face)),
        ];
    }

    /// <summary>
    /// The pages, panels and cards that lie behind the message, with their veils. A comment is too small to be one, and what lies in a list comes and goes
    /// while the user scrolls.
    /// </summary>
    public static List<Graphic> FindPapers(SceneObject message)
    {
        var area = message.Rect.OnScreen();
        return
        [
            .. from one in DrawnGraphic.FindAll()
            where one.Hides && one.Area.Height > App.Screen.Height * MinPaper
            where one.Area.Overlaps(area) && !one.Graphic.Owner.IsBelow(message)
            where one.Graphic.Owner.GetAbove<ScrollView>() == null
            select one.Graphic,
        ];
    }

    private static List<DrawnGraphic> FindDrawn(SceneObject message) =>
        // A notice is soon over.
        [.. DrawnGraphic.FindAll().Where(one => !one.Graphic.Owner.IsBelow(message) && one.Graphic.Owner.GetAbove<Toast>() == null)];

    /// <summary>What a camera films is no page, but shows faces: whoever waits alone in a call fills the window.</summary>
    private static List<DrawnGraphic> FindPages(List<DrawnGraphic> drawn) =>
        drawn.FindAll(static one => one.Hides && one.Area.Height > App.Screen.Height * MaxControl && one.Graphic.Owner.Get<TextureImage>() == null);

    /// <summary>What the user has before them while all else is dimmed.</summary>
    private static List<DrawnGraphic> FindSheets(List<DrawnGraphic> drawn)
    {
        var veils = drawn.FindAll(static one => one.IsVeil);
        var front = veils.Find(veil => !veils.Exists(other => other.IsInFrontOf(veil)));
        return front is null ? [] : drawn.FindAll(one => one.Hides && one.Area.Height > App.Screen.Height * MinPaper && one.IsInFrontOf(front));
    }

    private static IEnumerable<SeenThing> FindQuestions(SceneObject message) =>
        FindAsked().Where(asked => !asked.IsBelow(message)).Select(static asked => new SeenThing(asked.Rect.OnScreen(), Asked));

    /// <summary>Those that no page hides.</summary>
    private static IEnumerable<Rect> FindFaces(List<DrawnGraphic> drawn, List<DrawnGraphic> pages, bool withHats = false) =>
        [
            .. FacesOnScreen.FindInScene(withHats).Where(face => !pages.Exists(page => Covers(page, face))),
            .. from face in FacesOnScreen.FindInCells(withHats)
            from cell in drawn
            where cell.Graphic == face.Cell && !IsHidden(cell, face.Area, pages)
            select face.Area,
        ];

    /// <summary>People, also from behind, what gifts say, what a game makes the user watch, and the stick with which they lead their own avatar.</summary>
    private static IEnumerable<SeenThing> FindInScene(bool withBodies) =>
        [
            .. withBodies ? FacesOnScreen.FindBodies().Select(static body => new SeenThing(body, Usual)) : [],
            .. FindGiftTexts().Select(static text => new SeenThing(text, Usual)),
            .. FindWatched().Select(static spot => new SeenThing(spot, Watched)),
            // While keys steer, nobody sees it.
            .. App.Scene.GetAll<Joystick>().Select(static stick => new SeenThing(stick.Owner.Rect.OnScreen(), stick.NeedsDrag ? Usual : Held)),
        ];

    /// <summary>Boxes in render pixels around what is written on gifts, such as the question on a card.</summary>
    public static IEnumerable<Rect> FindGiftTexts() => App.Scene.GetAll<GiftController>().SelectMany(static gift => gift.TextsOnScreen);

    /// <summary>Boxes in render pixels.</summary>
    public static IEnumerable<Rect> FindWatched() => App.Scene.GetAll<IWatchedSpot>().Select(static spot => spot.OnScreen).OfType<Rect>();

    /// <summary>Boxes in render pixels around the sticks that a thumb can reach now.</summary>
    public static IEnumerable<Rect> FindSticks() =>
        App
            .Scene.GetAll<Joystick>()
            .Where(static stick => !stick.NeedsDrag && stick.Owner.IsInReach())
            .Select(static stick => stick.Owner.Rect.OnScreen());

    /// <summary>Whether a question is open, one of the program's or of the host's.</summary>
    public static bool HasDialog => App.Scene.Get<BaseDialog>() != null || App.Scene.Get<DialogFrame>() != null;

    /// <summary>What waits for the user's answer, or for what they write.</summary>
    public static IEnumerable<SceneObject> FindAsked()
    {
        if (App.Ui.EditedField is { } field)
            yield return field.Owner;
        foreach (var dialog in FindDialogs())
            yield return dialog;
        foreach (var menu in App.Scene.GetAll<ClearsStage>())
            yield return menu.Owner;
        foreach (var circle in App.Scene.GetAll<AvatarEmoteCircle>())
            yield return circle.Owner;
    }

    private static IEnumerable<SceneObject> FindDialogs() =>
        App
            .Scene.GetAll<BaseDialog>()
            .Select(static dialog => dialog.Owner)
            .Union(App.Scene.GetAll<DialogFrame>().Select(static frame => frame.Owner));

    /// <summary>Whether a page, or the veil of a sheet, lies over this part of the graphic.</summary>
    private static bool IsHidden(DrawnGraphic one, Rect part, List<DrawnGraphic> pages) =>
        pages.Exists(page => page != one && Covers(page, part) && page.IsInFrontOf(one));

    private static bool Covers(DrawnGraphic page, in Rect area) => page.Area.Contains(area.Center);
}
