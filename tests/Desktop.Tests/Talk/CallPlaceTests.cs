/*
 * Checks where CallPlace puts the sign of an incoming call, given what else lies on the screen.
 * Each test builds a window from plain parts with Add, lets frames pass, and calls Choose on a
 * call of 260 by 50 that begins at the top edge. The first two tests look at the place chosen at
 * once; the others change the scene afterwards and let time pass, to see when the call moves and
 * when it must stay.
 */
using Tesmira.Core;
using Tesmira.Desktop;
using Tesmira.Features;

public sealed class CallPlaceTests
{
    /// <summary>
    /// Anchors count from the lower left corner, so y is 1 at the top edge.
    /// </summary>
    private static readonly Vector2 Top = new(0.5f, 1);
    private static readonly Vector2 Bottom = new(0.5f, 0);

    [Fact]
    public void A_call_rings_over_many_buttons_rather_than_over_a_question()
    {
        using var app = TestApp.Start();
        var window = new SceneObject("Canvas").Add<Canvas>().Owner;
        app.Frames();
        var question = Add(window, Top, Vector2.Zero, new Vector2(window.Rect.Area.Width, 200));
        question.Add<DialogFrame>();
        // Eight buttons, from -105 to 105 in steps of 30 and each 28 wide, form a nearly closed
        // row. The call has to choose between covering several of them and covering the one
        // question, which fills the width at the top.
        for (var x = -105; x <= 105; x += 30)
        {
            var button = Add(window, Bottom, new Vector2(x, 110), new Vector2(28));
            button.Add<Image>();
            button.Add<Button>();
        }
        var call = Add(window, Top, Vector2.Zero, new Vector2(260, 50));
        app.Frames();

        call.Add<CallPlace>().Choose();

        Assert.False(call.Rect.OnScreen().Overlaps(question.Rect.OnScreen()));
    }

    [Fact]
    public void A_call_rings_beside_the_face_that_the_front_sheet_only_dims()
    {
        using var app = TestApp.Start();
        var front = new SceneObject("Front").Add<Canvas>();
        front.Layer = UiLayer.Host;
        var window = new SceneObject("Window").Add<Canvas>().Owner;
        app.Frames();
        var face = Add(window, Top, Vector2.Zero, new Vector2(window.Rect.Area.Width, 150));
        face.Add<Image>();
        face.Add<Portrait>();
        // The sheet is added before the call, so the call lies over it. As the sheet is half
        // transparent, the face behind it can still be seen and has to stay free.
        Dim(front.Owner);
        var call = Add(front.Owner, Top, Vector2.Zero, new Vector2(260, 50));
        // Opened later, but it lies behind the sheet.
        Dim(window);
        app.Frames();

        call.Add<CallPlace>().Choose();

        Assert.False(call.Rect.OnScreen().Overlaps(face.Rect.OnScreen()));
    }

    [Fact]
    public void A_call_stays_over_buttons_that_come_under_it_and_makes_way_for_a_question_once_the_hand_rests()
    {
        using var app = TestApp.Start();
        var window = new SceneObject("Canvas").Add<Canvas>().Owner;
        app.Frames();
        var call = Add(window, Top, Vector2.Zero, new Vector2(260, 50));
        call.Add<CallPlace>().Choose();
        app.Frames();
        var place = call.Rect.Position;

        // The page comes to lie in the same place as the call, with a button but no question.
        // Three seconds later the call must not have moved.
        var page = Add(window, Top, Vector2.Zero, new Vector2(window.Rect.Area.Width, 200));
        page.Add<Image>();
        page.Add<Button>();
        page.Add<BackKeyTarget>();
        app.Seconds(3);
        Assert.Equal(place, call.Rect.Position);

        // The tap starts the rest of the hand anew. At 0.9 seconds after it the call still stands,
        // though the page has become a question; after 2.9 seconds it must have moved.
        app.Tap(new Vector2(10, 10));
        page.Add<DialogFrame>();
        app.Seconds(0.9f);
        Assert.Equal(place, call.Rect.Position);
        app.Seconds(2);
        Assert.False(call.Rect.OnScreen().Overlaps(page.Rect.OnScreen()));
    }

    [Fact]
    public void A_call_makes_way_for_a_face_that_the_camera_brings_under_it_after_the_window_was_resized()
    {
        using var app = TestApp.Start();
        var window = new SceneObject("Canvas").Add<Canvas>().Owner;
        app.Frames();
        var face = Add(window, Bottom, Vector2.Zero, new Vector2(window.Rect.Area.Width, 150));
        face.Add<Image>();
        face.Add<Portrait>();
        var call = Add(window, Top, Vector2.Zero, new Vector2(260, 50));
        call.Add<CallPlace>().Choose();
        app.Seconds(1);

        // The window loses a quarter of its height while the call is shown, so a place remembered
        // from before no longer suits it.
        App.Screen.SetSize(App.Screen.Width, App.Screen.Height * 3 / 4);
        app.Seconds(1);
        // The face hangs on the bottom edge by its lower side. Moved up by the new height less its
        // own 150, it ends exactly at the top edge, where the call began.
        face.Rect.Position = new Vector2(0, window.Rect.Area.Height - 150);
        app.Seconds(2);

        Assert.False(call.Rect.OnScreen().Overlaps(face.Rect.OnScreen()));
    }

    /// <summary>
    /// Covers the whole canvas with black at half opacity.
    /// </summary>
    private static void Dim(SceneObject canvas)
    {
        var veil = Add(canvas, Top, Vector2.Zero, canvas.Rect.Area.Size);
        veil.Add<Image>().Color = new Color(0, 0, 0, 0.5f);
    }

    /// <summary>
    /// Both anchors and the pivot are the same point, so the position is the distance from that
    /// edge, and SizeDelta is the full size because the anchors span nothing.
    /// </summary>
    private static SceneObject Add(SceneObject window, Vector2 edge, Vector2 position, Vector2 size)
    {
        var added = new SceneObject("Part", window);
        added.Rect.AnchorMin = edge;
        added.Rect.AnchorMax = edge;
        added.Rect.Pivot = edge;
        added.Rect.Position = position;
        added.Rect.SizeDelta = size;
        return added;
    }

    /// <summary>
    /// Has no behaviour; it only marks its object as a face through IPortrait.
    /// </summary>
    private sealed class Portrait : Component, IPortrait;
}
