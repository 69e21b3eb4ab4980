/*
 * Binds one shared instance per service, so that classes which depend on each other's state see
 * the same object. GameEventPlayer sits at the top of the event handling: it takes the trip, the
 * snapshot, the stakes, the boss, the catches and the battle's end through its constructor. None
 * of these may ask for it in return, as constructors can't be resolved in a circle.
 */
namespace Tesmira.Fishing;

/// <summary>The services of the session and of the play on the water.</summary>
public static class FishingPlayInstaller
{
    public static void Install(Container container)
    {
        container.Bind<PlayerManager>().Single();
        container.Bind<PlayerAvatars>().Single();
        container.Bind<LocationManager>().Single();
        container.Bind<AreaDataPresenter>().Single();
        // Also bound as IDisposable, so it can be resolved under that type as well.
        container.Bind<AreaChangePhaseNotification, IDisposable>().Single();
        container.Bind<MedalManager>().Single();
        container.Bind<BetManager>().Single();
        container.Bind<GaugeInfoModel>().Single();
        container.Bind<EffectManager>().Single();
        container.Bind<FreeCamera>().Single();
        container.Bind<CutSceneUtility>().Single();
        container.Bind<CutSceneController>().Single();
        container.Bind<FishResultPresenter>().Single();
        container.Bind<FishCelebration>().Single();
        container.Bind<EquipRodManager>().Single();
        container.Bind<RodManager>().Single();
        container.Bind<FishingPresenter>().Single();
        container.Bind<FightFeedback>().Single();
        container.Bind<CastFollower>().Single();
        container.Bind<FishBehaviourManager>().Single();
        container.Bind<FishingPlayerBehaviourController>().Single();
        container.Bind<MatchingManager>().Single();
        container.Bind<TeamBattleUIManager>().Single();
        container.Bind<TeamBattleResultPresenter>().Single();
        container.Bind<VodoDebugCore>().Single();
        container.Bind<DebugUIBase>().FromNewObject().Single();

        // Has to be single: its token is replaced at each trip's end, and a second instance would
        // never cancel the others' work.
        container.Bind<FishingTrip>().Single();
        container.Bind<SessionSnapshot>().Single();
        container.Bind<SpotStakes>().Single();
        container.Bind<GameServerConnection>().Single();
        container.Bind<GameServerMessages>().Single();
        container.Bind<GameEventPlayer>().Single();
        // GameEventPlayer reads IsPlaying here and IsShowing on CatchSequence, which only works on
        // the instances that play the scenes.
        container.Bind<BossEntry>().Single();
        container.Bind<CatchSequence>().Single();
        container.Bind<AnglerProgress>().Single();
        container.Bind<TeamBattleEnd>().Single();
        container.Bind<TripStart>().Single();
        container.Bind<HarbourReturn>().Single();
    }
}
