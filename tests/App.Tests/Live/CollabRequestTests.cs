/*
 * Drives CollabRequestDialogPresenter in a simulated app with a signed-in owner and checks when
 * its question about a waiting guest appears, steps aside and returns. Each test initializes the
 * presenter, hands over the waiting requests through SendStatus, lets simulated time pass and then
 * looks for CollabRequestDialog in the scene. Finish waits for a dialog that must come, while a
 * stretch of time followed by a null check shows that none came. QuizQuestion and Round play the
 * busy owner and the running game.
 */
using Engine;

namespace Tesmira.Features;

public class CollabRequestTests
{
    [Fact]
    public void A_player_can_come_back_while_somebody_new_waits_for_the_end_of_the_round()
    {
        using var view = TestView.SignIn();
        using var end = new CancellationTokenSource();
        var eve = new CollabRequest(view.Servers.SignIn("eve").Session.PumloId, "eve");
        var ben = new CollabRequest(view.Servers.SignIn("ben").Session.PumloId, "ben");
        // Round has to be in place before the first status arrives, or Eve would be asked about at
        // once.
        view.Get<MultiGameService>().InjectManager<Round>();
        view.Get<CollabRequestDialogPresenter>().Initialize(end.Token);
        SendStatus(view, eve);
        view.App.Seconds(1);

        // The list is handed over whole, so Eve is named again. As entry 0 she must wait for the
        // round while Ben need not, and the dialog shows his name although he came second.
        SendStatus(view, eve, ben);
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 20);
        Assert.Equal("ben", App.Scene.Get<CollabRequestDialog>()!.Owner.Find("Nickname")!.Require<TextGraphic>().Text);
    }

    [Fact]
    public void Who_was_put_aside_is_asked_about_once_more_when_they_ask_anew()
    {
        using var view = TestView.SignIn();
        using var end = new CancellationTokenSource();
        var eve = new CollabRequest(view.Servers.SignIn("eve").Session.PumloId, "eve", Turn: 1);
        view.Get<CollabRequestDialogPresenter>().Initialize(end.Token);
        SendStatus(view, eve);
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 20);
        view.App.Seconds(2);
        view.App.Press(Key.Escape);
        view.App.Seconds(2);

        // Still turn 1: a new nickname alone does not bring back a question that was put aside
        // with Escape. Turn 2 below counts as asking anew.
        SendStatus(view, eve with { Nickname = "Evelyn" });
        view.App.Seconds(2);
        Assert.Null(App.Scene.Get<CollabRequestDialog>());
        SendStatus(view, eve with { Turn = 2 });
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 20);
    }

    [Fact]
    public void The_question_steps_aside_while_the_owner_has_their_hands_full()
    {
        using var view = TestView.SignIn();
        using var end = new CancellationTokenSource();
        view.Get<CollabRequestDialogPresenter>().Initialize(end.Token);
        SendStatus(view, new CollabRequest(view.Servers.SignIn("eve").Session.PumloId, "eve"));
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 20);
        view.App.Seconds(2);

        var question = new SceneObject("Question").Add<QuizQuestion>();
        question.Owner.Add<Canvas>();
        var answer = new SceneObject("Answer", question.Owner).Add<HitArea>().Owner;
        answer.Rect.SizeDelta = new(200, 200);
        var taps = 0;
        using var tapping = answer.On(PointerAction.Click).Subscribe(_ => taps++);
        // Ten taps, 0.2 seconds apart, cover two seconds. At least one has to reach the answer,
        // which shows that the dialog made way, and at least two must not.
        for (var i = 0; i < 10; i++)
        {
            view.App.Seconds(0.2f);
            view.App.Tap(answer.Rect.OnScreen().Center);
        }
        Assert.Null(App.Scene.Get<CollabRequestDialog>());
        // Only the first taps may have been meant for the question.
        Assert.InRange(taps, 1, 8);
        // The busy component goes with its owner. The same request is then asked about again
        // without another status.
        question.Owner.Destroy();
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 5);
    }

    [Fact]
    public void Over_an_open_window_the_question_comes_only_when_asked_for_and_not_a_second_time()
    {
        using var view = TestView.SignIn();
        using var end = new CancellationTokenSource();
        var requests = view.Get<CollabRequestDialogPresenter>();
        requests.Initialize(end.Token);
        var window = new SceneObject("Camera").Add<BackKeyTarget>();
        view.App.Seconds(1);
        // A window with IsOfPlace does not hold the question back: this one is still open at the
        // end, when the dialog comes.
        new SceneObject("Telescope").Add<BackKeyTarget>().IsOfPlace = true;
        SendStatus(view, new CollabRequest(view.Servers.SignIn("eve").Session.PumloId, "eve"));
        view.App.Seconds(3);
        Assert.Null(App.Scene.Get<CollabRequestDialog>());

        requests.AskAgain();
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 5);
        // Being busy drives the dialog away a second time. Afterwards it stays away, because
        // AskAgain let it over the open window just once.
        var question = new SceneObject("Question").Add<QuizQuestion>();
        view.App.Seconds(2);
        question.Owner.Destroy();
        view.App.Seconds(3);
        Assert.Null(App.Scene.Get<CollabRequestDialog>());
        window.Owner.Destroy();
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 5);
    }

    [Fact]
    public void The_owner_can_ask_for_a_question_that_still_fades_but_it_never_comes_over_what_they_open_meanwhile()
    {
        using var view = TestView.SignIn();
        using var end = new CancellationTokenSource();
        var requests = view.Get<CollabRequestDialogPresenter>();
        requests.Initialize(end.Token);
        var eve = new CollabRequest(view.Servers.SignIn("eve").Session.PumloId, "eve");
        SendStatus(view, eve);
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 5);
        view.App.Seconds(2);
        view.App.Press(Key.Escape);
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() is { IsFading: true }), withinSeconds: 5);
        // The wish is made while the old dialog still fades and has to outlast it. Without it,
        // Eve's unchanged turn would stay put aside after Escape.
        requests.AskAgain();
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() == null), withinSeconds: 5);

        SendStatus(view, eve);
        view.App.Tap(new Vector2(100, 100));
        // Opened after AskAgain, so the wish does not reach over this window and the question
        // waits until it is gone.
        var window = new SceneObject("Camera").Add<BackKeyTarget>();
        view.App.Seconds(3);
        Assert.Null(App.Scene.Get<CollabRequestDialog>());
        window.Owner.Destroy();
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 5);
    }

    [Fact]
    public void The_question_waits_while_the_owner_walks_by_clicks()
    {
        using var view = TestView.SignIn();
        using var end = new CancellationTokenSource();
        view.Get<CollabRequestDialogPresenter>().Initialize(end.Token);
        // This tap precedes the request, so the owner is already walking when it arrives. Further
        // taps 0.75 seconds apart put the question off for 7.5 seconds, and it comes within 5
        // seconds of the last one.
        view.App.Tap(new Vector2(100, 100));
        SendStatus(view, new CollabRequest(view.Servers.SignIn("eve").Session.PumloId, "eve"));
        for (var i = 0; i < 10; i++)
        {
            view.App.Seconds(0.75f);
            Assert.Null(App.Scene.Get<CollabRequestDialog>());
            view.App.Tap(new Vector2(100, 100));
        }
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 5);
    }

    /// <summary>
    /// Passes a complete new status, so each call has to name everybody who is still waiting. With
    /// checkRequest set, the change reaches the presenter as a request to look at.
    /// </summary>
    private static void SendStatus(TestView view, params CollabRequest[] requests) =>
        view.Get<LiveCollab>().ChangeCollabStatus(new Collab { GuestsLimit = 3, Requests = requests }, checkRequest: true);

    /// <summary>
    /// Keeps the owner busy for as long as it exists; a test ends that by destroying its scene
    /// object.
    /// </summary>
    private sealed class QuizQuestion : Component, IKeepsUserBusy
    {
        public bool IsUserBusy => true;
    }

    /// <summary>Only the first who asks is new to it.</summary>
    private sealed class Round(LiveService live) : IMultiGameManager, IMultiGameRounds
    {
        /// <summary>
        /// Never fires, so the round lasts for the whole test.
        /// </summary>
        public Observable<Unit> OnQuit => Observable.Never<Unit>();

        public bool HasStage => true;

        public void Start(LiveGamingMedia media, LiveGame game) { }

        public void Release() { }

        /// <summary>
        /// Looks at the list anew on each call and needs at least one entry. For Eve and Ben in
        /// this order it is true for Eve and false for Ben.
        /// </summary>
        public bool MustWait(string pumloId) => pumloId == live.CollabRequests.Value[0].PumloId;
    }
}
