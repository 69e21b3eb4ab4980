/*
 * Offers the cut scenes of a fishing trip as steps of one piece, each started by the game's own
 * controller or presenter with sample data. The piece goes on a trip first, because the stage, the
 * controller and the views are resolved from the running game. Each step hands its scene and a
 * function that plays it to CutSceneTuning, which ends the scene before, loads the timeline again
 * and then calls the function. The local functions add what some scenes need around them, such as
 * a hidden HUD or a boss with its picture.
 */
using Tesmira.Fishing;

namespace Tesmira.Workshop;

/// <summary>The cut scenes of a fishing trip. The game itself plays them, with a sample catch.</summary>
internal static class CutScenePieces
{
    private const int Medals = 500;

    [Piece("Fishing/Cut scenes")]
    private static async Task CutScenes(Bench bench)
    {
        await FishingPieces.SetOutAsync(bench);
        // Skips the explanation of how to cast.
        bench.Get<Preference>().SetInt(Defines.VodoTutorialOpenedMediaId, bench.Get<LiveService>().MediaId.Value);
        var game = FishingMenuSteps.Game();
        var stage = game.Resolve<StageObjects>();
        var scenes = stage.StageTimeLine;
        var controller = game.Resolve<CutSceneController>();
        var here = game.Resolve<LocationManager>().CurrentLocationEntity!;
        // The place that the unlock scene announces: the area, index and name of the current one,
        // but marked as open.
        var spot = new LocationEntity
        {
            AreaId = here.AreaId,
            AreaLocationIndex = here.AreaLocationIndex,
            NameLangKey = here.NameLangKey,
            IsOpen = true,
        };
        var hud = game.Resolve<SynchronizedViewManager>().GetView<InGameView>()!;
        // The constructor takes the bench's first knob for the seconds and the rest for the
        // camera, so no other knob may be added before this.
        var tuning = new CutSceneTuning(bench, controller, scenes.GameStartTimeline);
        bench.SavedHint = "Press its step to see it. A .prefab.xml needs \"Again\".";
        CutSceneUtility.BindCameras(stage, game.Resolve<Camera>());

        Add(scenes.GameStartTimeline, () => controller.PlayGameStart(bench.Lifetime));
        Add(scenes.BossStartTimeline, () => HideHudAsync(() => ShowBossAsync(isShort: false)));
        Add(scenes.BossStartShortTimeline, () => HideHudAsync(() => ShowBossAsync(isShort: true)));
        Add(scenes.CatchTimeline, () => HideHudAsync(LandBossAsync));
        Add(
            scenes.CelebrateTimeline,
            () => game.Resolve<FishResultPresenter>().OpenBellwickFishResult(AnglerSteps.MakeCatch(fishId: 1, cm: 60), bench.Lifetime)
        );
        Add(
            scenes.FishingResultSmallTimeline,
            () => game.Resolve<FishResultPresenter>().OpenFishResult(AnglerSteps.MakeCatch(fishId: 1, cm: 60), null, bench.Lifetime)
        );
        Add(scenes.LevelUpTimeline, () => controller.PlayLevelUpAsync(Medals));
        Add(scenes.LocationUnlockTimeline, () => controller.PlayLocationUnlockTimelineAsync(spot, bench.Lifetime));
        Add(scenes.PictureBookCompleteTimeline, () => controller.PlayPictureBookCompleteAsync(Medals, "area_name_1", bench.Lifetime));
        Add(scenes.BattleStartTimeline, controller.PlayTeamBattleStartAsync);
        Add(scenes.BattleFinishTimeline, controller.PlayTeamBattleFinishAsync);
        Add(scenes.KamomeNoTorbelSanWinTimeline, () => controller.PlayJudgeAnimationAsync(isWin: true));
        Add(scenes.KamomeNoTorbelSanLoseimeline, () => controller.PlayJudgeAnimationAsync(isWin: false));
        Add(scenes.BattleWinTimeline, () => EndBattleAsync(isWin: true));
        Add(scenes.BattleLoseTimeline, () => EndBattleAsync(isWin: false));

        // The scene's timeline must be set by now, since its name goes into the step's title. The
        // play function runs only when the step does, after the last scene has ended, so whatever
        // a scene needs has to be prepared inside it.
        void Add(TimelinePlayer scene, Func<Task> play) =>
            bench.Step($"{scene.Timeline!.Name}.timeline.xml: {scene.Owner.Name}", () => tuning.PlayAsync(scene, play));

        // The HUD comes back in the reverse order once the scene's task is done. As that is part
        // of the task CutSceneTuning waits for, the next scene can't begin while the HUD is still
        // hidden.
        async Task HideHudAsync(Func<Task> play)
        {
            await hud.HideAllUIViews();
            hud.SetEnableGameViewVisible(false);
            await play();
            hud.SetEnableGameViewVisible(true);
            await hud.ShowAllUIViews();
        }

        async Task ShowBossAsync(bool isShort)
        {
            var boss = FishSilhouetteItem.GetBoss();
            // The picture has to be on the boss before the controller gets it. While it loads,
            // CutSceneTuning waits for the timeline to start.
            boss.SilhouetteSprite = await game.Resolve<VodoResourceManager>().GetFishSprite(boss.FishId, bench.Lifetime);
            await controller.PlayStartBossPhase(boss, isShowPromotion: false, isShort, bench.Lifetime);
        }

        async Task LandBossAsync()
        {
            var players = game.Resolve<PlayerManager>();
            var catcher = players.GetMonitorPlayerPumloId();
            await controller.PlayFishCatch(catcher, FishShadowData.ShadowShapeTypeTorbelSan, bench.Lifetime);
            // In the game, the result opens the cover.
            controller.BeInGameViewPoint();
            // Must name the same player as the catch above, hence the id kept in a variable.
            players.EnableAnimationBlock(catcher, false);
            await game.Resolve<ScreenTransitionController>().FadeIn(0);
        }

        Task EndBattleAsync(bool isWin)
        {
            var result = hud.TeamBattleResultViewInstance;
            result.SetupTeamBattleResult(TeamType.Own, new TeamBattleResultPoint(isWin, MemberNum: 1, MemberNumExpRatio: 1));
            // Whoever holds this source can close the result without ending the bench, while the
            // bench's end cancels it too.
            var close = CancellationTokenSource.CreateLinkedTokenSource(bench.Lifetime);
            return controller.PlayTeamBattleResultAsync(isWin, result.Owner, close, bench.Lifetime);
        }
    }
}
