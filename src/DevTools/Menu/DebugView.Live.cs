namespace Tesmira.DevTools;

// Lives, gifts, talks and other users.
public sealed partial class DebugView
{
    private static readonly int[] CommentCounts = [1, 5, 10, 20, 50, 100];
    private static readonly long[] RankScores = [100, 1000, 999_999, 999_999_999_999];

    private CancellationTokenSource? _giftSpawning;

    private LiveService Live => Service<LiveService>();

    private async Task SpawnAllGift()
    {
        if (App.Scene.Get<GiftManager>() is not { } manager)
            Error("not_found_gift_manager");
        else if (_giftSpawning is not null)
        {
            Info("stop_all_gift");
            CancellationTokenSourceHelper.SafeRelease(ref _giftSpawning);
        }
        else
        {
            Info("spawn_all_gifts_in_order");
            _giftSpawning = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
            var stop = _giftSpawning.Token;
            if (await manager.GetGiftMasterForDevelopAsync(stop) is not { } master)
            {
                // Without the new list, the live keeps the gifts that it has.
                CancellationTokenSourceHelper.SafeRelease(ref _giftSpawning);
                return;
            }
            var gifts = MGiftUtil.CreateDummyMGiftList(master);
            gifts.Reverse();
            manager.Init(gifts);
            await MGiftUtil.SpawnDummyGift(manager, gifts, stop);
        }
    }

    private void ShowGiftDebugWindow()
    {
        if (App.Scene.Get<GiftManager>() == null)
            Error("not_found_gift_manager");
        else
        {
            _firstMenuList.Owner.Active = false;
            Panel<GiftDebugUI>().Owner.Active = true;
        }
    }

    private async Task CollabApply()
    {
        if (await Service<CollabApi>().JoinForEditorAsync(Live.MediaId.Value))
            Info("send_collab_request");
    }

    private async Task CollabLeave()
    {
        if (await Service<CollabApi>().LeaveForEditorAsync(Live.MediaId.Value, _appDataHolder.PumloId))
            Info("leaved_from_collab");
    }

    private void ShowLiveResultsPoseWindow()
    {
        ShowSecondButtonListWindow(
            "live_result_debug",
            [Entry("reset_pose", () => Override(null)), .. Enumerable.Range(1, 5).Select(id => EntryFor("pose_id_txt", id, () => Override(id)))]
        );

        void Override(int? id)
        {
            LiveViewModel.OverrideResultPoseId = id;
            Info(id is null ? "reset_live_results_pose" : "set_pose_id_in_live_result", id);
        }
    }

    private void ShowBlockWindow() =>
        ShowSecondButtonListWindow(
            "block_debug",
            Entry("block_owner", BlockOwnerAsync),
            Entry("unblock_all", UnblockAllAsync),
            Entry("log_block_list", LogBlockListAsync)
        );

    private async Task BlockOwnerAsync()
    {
        Info("blocking_now");
        if (Succeeded(await Service<StreamerRepository>().BlockAsync(Live.MediaOwnerPumloId.Value ?? "", Lifetime)))
            Info("done_block_process");
    }

    /// <summary>Always requests the first page, since unblocked users leave the list and the others move up.</summary>
    private async Task UnblockAllAsync()
    {
        Info("unlocking_block");
        var streamers = Service<StreamerRepository>();
        APIResponse<BlockListPage> page;
        do
        {
            page = await streamers.FetchBlockListAsync(1, Lifetime);
            if (!Succeeded(page))
                return;
            foreach (var user in page.Result.Streamers)
                if (!Succeeded(await streamers.UnblockAsync(user.PumloId, Lifetime)))
                    return;
        } while (page.Result.Pagination.Next > page.Result.Pagination.Current);
        Info("unlocked_block");
    }

    private async Task LogBlockListAsync()
    {
        Info("getting_block_list");
        var page = await Service<StreamerRepository>().FetchBlockListAsync(1, Lifetime);
        if (!Succeeded(page))
            return;
        App.Log.Info(
            string.Join('\n', [Text("block_list_page1_header"), .. page.Result.Streamers.Select(static user => $"{user.PumloId}: {user.Nickname}")])
        );
        Info("exported_block_list");
    }

    private void ShowVosselWindow()
    {
        var emulator = Service<VosselEmulator>();
        ShowSecondButtonListWindow(
            "show_vossel_window",
            Entry("mic_toggle", emulator.ToggleIsMicMuted),
            Entry("video_toggle", emulator.ToggleIsVideoMuted),
            Entry("mini_player_toggle", emulator.ToggleIsMiniplayer),
            Entry("leave", LeaveVosselAsync)
        );
    }

    private async Task LeaveVosselAsync()
    {
        Info("leaving");
        if (!Succeeded(await Service<VosselRepository>().LeaveVosselAsync(Service<VosselService>().Vossel.CurrentValue.VosselId ?? "", Lifetime)))
            return;
        Info("leaved");
        CloseVantor();
    }

    private void ShowCommentManageWindow()
    {
        if (Live.OnAirMedia is { MediaId: not 0 and var mediaId })
            ShowSecondButtonListWindow(
                "show_comment_manage_window",
                CommentCounts.Select(count => EntryFor("send_d_count", count, () => SendCommentsAsync(count, mediaId).Forget()))
            );
        else
            ShowSecondButtonListWindow("cant_use_comment_manage_other_than_live_on_air");
    }

    private async Task SendCommentsAsync(int count, int mediaId)
    {
        if (IsConnectingServer)
            return;
        using var scope = new ConnectionAutoScope(this, delayMs: 0);
        for (var number = 1; number <= count; number++)
            // A comment that fails doesn't end the series.
            Service<ErrorHandler>()
                .LogError(await Service<MediaRepository>().LiveCommentAsync(Text("send_debug_comment_s", number), mediaId, Lifetime));
    }

    private void ShowRankScoreUiDebug()
    {
        if (App.Scene.Get<LiveControlUiToolKitLayerView>() is not { } view)
        {
            ShowInfoMessage("配信画面で実行してね");
            return;
        }
        ShowSecondButtonListWindow(
            "rank_score",
            [
                Entry("rank_score_aggregating", () => Show(new(IsAggregating: true))),
                .. RankScores.Select(score => Entry($"rank_score_{score}", () => Show(new(score)))),
            ]
        );

        void Show(UserRank rank) => Service<LiveWindowRankScoreUIService>().UpdateRankScoreUI(rank, view);
    }

    private bool Succeeded(APIResponse response) => Service<ErrorHandler>().Accepts(response);
}
