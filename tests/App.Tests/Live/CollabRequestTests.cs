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
        view.Get<MultiGameService>().InjectManager<Round>();
        view.Get<CollabRequestDialogPresenter>().Initialize(end.Token);
        SendStatus(eve);
        view.App.Seconds(1);

        SendStatus(eve, ben);
        view.App.Finish(App.Frame.Until(static () => App.Scene.Get<CollabRequestDialog>() != null), withinSeconds: 20);
        Assert.Equal("ben", App.Scene.Get<CollabRequestDialog>()!.Owner.Find("Nickname")!.Require<TextGraphic>().Text);

        void SendStatus(params CollabRequest[] requests) =>
            view.Get<LiveCollab>().ChangeCollabStatus(new Collab { GuestsLimit = 3, Requests = requests }, checkRequest: true);
    }

    /// <summary>Only the first who asks is new to it.</summary>
    private sealed class Round(LiveService live) : IMultiGameManager, IMultiGameRounds
    {
        public Observable<Unit> OnQuit => Observable.Never<Unit>();

        public bool HasStage => true;

        public void Start(LiveGamingMedia media, LiveGame game) { }

        public void Release() { }

        public bool MustWait(string pumloId) => pumloId == live.CollabRequests.Value[0].PumloId;
    }
}
