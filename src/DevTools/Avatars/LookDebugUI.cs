/*
 * Gives a developer buttons that act on the user's saved looks, with a coloured message for the
 * outcome. Build lays them out; those that talk to the server go through AddCall, which lets one
 * run at a time and refreshes the look buttons afterwards. OnUpdate compares the closet's
 * selection with _lastSelectedIndex to notice a change made elsewhere. The unsafe paste and the
 * VRM switch write straight to the repository, and their messages point to a restart. DebugView
 * has to be set before the panel is updated or a server button is used.
 */
using System.Text.Json;

namespace Tesmira.DevTools;

/// <summary>Works directly on the user's saved looks: selects, adds, deletes, resets, backs up, copies and pastes them.</summary>
public sealed class LookDebugUI : DebugPanel
{
    private const string Pasted = "クリップボードからペーストしました";
    private const string NoLook = "クリップボードの内容が不正です";

    private static readonly Color LogInfoColor = new(0.5f, 0.61f, 1);
    private static readonly Color LogErrorColor = new(0.8f, 0, 0);
    private static readonly Color LogSuccessColor = new(0, 0.75f, 0);

    /// <summary>
    /// The position equals the look's index. The list only grows; buttons beyond the number of
    /// looks are switched off and used again later.
    /// </summary>
    private readonly List<Button> _lookSelectList = [];

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly LiveClosetService _liveClosetService;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly AvatarRepository _avatarRepository;

    [Inject]
    private readonly AvatarShopRepository _avatarShopRepository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    private SceneObject? _lookSelectContent;
    private int _lastSelectedIndex = -1;

    public DebugView? DebugView { get; set; }

    private int LookCount => _closetService.AvatarPartsContainers?.Count ?? 0;
    /// <summary>
    /// Looks are numbered from 1 in the messages, while SelectedId and the indexes start at 0.
    /// </summary>
    private int LookNumber => _closetService.SelectedId + 1;

    public override void Show()
    {
        base.Show();
        ValidateAndCorrectLookSelectButtons();
    }

    protected override void Build()
    {
        Title.Text = Text("show_avatar_look_window");
        _lookSelectContent = Content.AddGrid(columns: 6, cellHeight: 32);
        var actions = Content.AddGrid(columns: 3, cellHeight: 36);
        actions.AddButton("ShowLook", "コーデ表示", () => Info($"コーデ {LookNumber} を選択中です"));
        actions.AddButton("TriedOnAll", "全てを試着済みに", SetTriedOnAllParts);
        AddCall(actions, "DeleteShopItems", "現ショップの所持\nアイテム全削除", DeleteAvatarItemsInCurrentShopAsync);
        AddCall(actions, "ResetF001", "デフォ子にリセット", () => ResetDefaultAvatarAsync(Original.F001, "デフォ子"));
        AddCall(actions, "ResetM001", "デフォ男にリセット", () => ResetDefaultAvatarAsync(Original.M001, "デフォ男"));
        AddCall(actions, "ToggleVrm", "Toggle VRM", ToggleVrmAsync);
        AddCall(actions, "Add", "Add", AddLookSlotAsync);
        AddCall(actions, "Delete", "Delete", DeleteLookSlotAsync);
        // Fills the third column, so that Backup begins a new row.
        _ = new SceneObject("Spacer", actions);
        actions.AddButton(
            "Backup",
            "Backup",
            () => Report(_liveClosetService.BackupCurrentAvatar(), "バックアップしました", "バックアップに失敗しました")
        );
        AddCall(actions, "Restore", "Restore", RestoreCurrentAvatarAsync);
        _ = new SceneObject("Spacer", actions);
        AddCall(actions, "Copy", "Copy", CopyLookToClipboardAsync);
        AddCall(actions, "Paste", "Paste", PasteLookFromClipboardAsync);
        AddCall(actions, "PasteUnsafe", "Paste (Unsafe)", PasteLookFromClipboardUnsafeAsync);
    }

    protected override void OnUpdate()
    {
        // While server work of this panel runs, the selection may change through it; that must not
        // be reported as a change from outside.
        if (_closetService.SelectedId == _lastSelectedIndex || DebugView!.IsConnectingServer)
            return;
        ValidateAndCorrectLookSelectButtons();
        Info($"デバッグツール以外の操作で\nコーデ {LookNumber} に変更しました");
    }

    /// <summary>Null unless the clipboard holds a look.</summary>
    internal static UserAvatar? ReadClipboard()
    {
        try
        {
            // A look needs at least one item and no null among them. JSON that reads as null fails
            // the pattern, and broken JSON ends in the catch, so callers have only null to check.
            return ServerJson.Read<UserAvatar>(App.Input.Clipboard) is { PartsSets: [_, ..] items } look && !items.Contains(null!) ? look : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private void Info(string message) => ShowMessage(message, LogInfoColor);

    private void Fail(string message) => ShowMessage(message, LogErrorColor);

    private void Report(bool succeeded, string success, string failure = "") =>
        ShowMessage(succeeded ? success : failure, succeeded ? LogSuccessColor : LogErrorColor);

    /// <summary>A button whose work talks to the server; it does nothing while other such work runs.</summary>
    private Button AddCall(SceneObject parent, string name, string label, Func<Task> call)
    {
        return parent.AddButton(name, label, () => RunAsync().Forget());

        async Task RunAsync()
        {
            if (DebugView!.IsConnectingServer)
                return;
            // The scope stays open until after the refresh, so OnUpdate doesn't meet the new
            // selection beside the old _lastSelectedIndex. It also ends if the call throws, so
            // that the other buttons aren't blocked for good.
            using var scope = DebugView.ConnectScope();
            await call();
            ValidateAndCorrectLookSelectButtons();
        }
    }

    private void ValidateAndCorrectLookSelectButtons()
    {
        for (var count = _lookSelectList.Count; count < LookCount; count++)
        {
            // The lambda needs a copy, because a for loop has a single count variable that the
            // lambdas would share, at its final value.
            var index = count;
            _lookSelectList.Add(AddCall(_lookSelectContent!, $"Look{index + 1}", $"コーデ {index + 1}", () => SelectLookAsync(index)));
        }
        _lastSelectedIndex = _closetService.SelectedId;
        foreach (var (index, button) in _lookSelectList.Index())
        {
            // After a deletion from 5 looks to 4, the button with index 4 goes off. With no look
            // left, the first button stays, and SelectLookAsync then reports that its data is
            // missing.
            button.Owner.Active = index < Math.Max(LookCount, 1);
            button.SetChosen(index == _lastSelectedIndex);
        }
    }

    private void SetTriedOnAllParts()
    {
        _closetService.SaveTriedOnAllOnPartsSetsForDebug();
        Report(true, "全てを試着済みにして新規獲得赤バッジをクリアします（要再起動）");
    }

    private async Task SelectLookAsync(int index)
    {
        if (index >= LookCount)
            Fail($"コーデ {index + 1} のデータは存在しません");
        else
            Report(
                await _liveClosetService.SelectAvatarLook(index, Lifetime),
                $"コーデ {index + 1} に変更しました",
                $"コーデ {index + 1} への変更に失敗しました"
            );
    }

    private async Task AddLookSlotAsync()
    {
        // Taken before the call, which can change LookCount. The zero-based index of the new look
        // equals the old count: with 3 looks, index 3 is look 4.
        var next = LookCount + 1;
        Info($"コーデ {next} を追加中です");
        var isAdded = await _closetService.AddAvatarLook(LookCount, Lifetime);
        // LookNumber is read after the call, since the closet may have selected another look than
        // the new one.
        var done = LookNumber == next ? $"コーデ {next} を追加し、選択ました" : $"コーデ {next} を追加しました\nコーデ {LookNumber} を選択しました";
        Report(isAdded, done, $"コーデ {next} 追加に失敗しました");
    }

    private async Task DeleteLookSlotAsync()
    {
        // Kept for the messages, because LookNumber follows the selection and may name another
        // look once the call is done.
        var deleted = LookNumber;
        Info($"コーデ {deleted} 削除中です");
        var isDeleted = await _closetService.DeleteCurrentAvatarLook(Lifetime);
        Report(isDeleted, $"コーデ {deleted} を削除しました\nコーデ {LookNumber} を選択しました", $"コーデ {deleted} 削除に失敗しました");
    }

    private async Task RestoreCurrentAvatarAsync()
    {
        Info("復元中");
        Report(await _liveClosetService.RestoreCurrentAvatar(Lifetime), "復元しました", "復元に失敗しました");
    }

    private async Task ResetDefaultAvatarAsync(Original original, string target)
    {
        if (await ConfirmAsync(target + "にリセットしますか？"))
            Report(await WearAsync(ClosetUtil.GetDefaultByOriginal(original)[0]), target + "にリセットしました", "リセットに失敗しました");
    }

    private async Task CopyLookToClipboardAsync()
    {
        if (await FetchLookAsync("コピーに失敗しました") is not { } look)
            return;
        App.Input.Clipboard = ServerJson.Write(look);
        Report(true, "クリップボードにコピーしました");
    }

    private async Task PasteLookFromClipboardAsync()
    {
        // One item known to the master is enough to go on; a look of unknown items only is refused
        // like unreadable text.
        if (ReadClipboard() is { } look && look.PartsSets.Exists(item => _partsMasterService.FindPartsSetById(item.Id) is not null))
            Report(await WearAsync(look), Pasted, "ペーストに失敗しました");
        else
            Fail(NoLook);
    }

    /// <summary>Saves the look without the closet and its rules.</summary>
    private async Task PasteLookFromClipboardUnsafeAsync()
    {
        // Unlike the normal paste, this doesn't ask whether the items are known. The order of the
        // && matters: nothing is sent until the question has been confirmed, and success is
        // reported only for an accepted response.
        if (ReadClipboard() is not { } look)
            Fail(NoLook);
        else if (
            await ConfirmAsync(
                "クリップボードの内容でアバターを強制的に更新しますか？\n<color=red>この機能を使うとデータが壊れる可能性があります</color>"
            ) && _errorHandler.Accepts(await _avatarRepository.UpdateAvatarAsync(look, Lifetime))
        )
        {
            await _dialogFactory.NotifyAsync("アバターを更新しました\nアプリを再起動してください", Lifetime);
            Report(true, Pasted);
        }
    }

    private async Task ToggleVrmAsync()
    {
        Info("変更中");
        if (await FetchLookAsync("失敗しました") is not { } look)
            return;
        // The name alone carries the switch, so it must be tested before it is overwritten; the
        // message depends on the old state.
        var wasVrm = AvatarPartsWithInfo.IsSpecialVrmAvatarName(look.Name);
        look.Name = wasVrm ? AvatarPartsWithInfo.ToDefaultAvatarName(look.Name!) : AvatarPartsWithInfo.ToSpecialVrmAvatarName(look.Name ?? "");
        if (_errorHandler.Accepts(await _avatarRepository.UpdateAvatarAsync(look, Lifetime)))
            Report(true, (wasVrm ? "通常アバターに変更しました" : "VRMアバターに変更しました") + "(再起動後に反映されます)");
    }

    private async Task DeleteAvatarItemsInCurrentShopAsync()
    {
        // The shop is captured before the question, so the deletion applies to the shop that was
        // open when the question was asked.
        if (!_closetService.IsModeAvatarShop || _closetService.CustomMode.Value.AvatarShopOne is not { } shop)
            Fail("特定ショップを開いた状態で実行してください");
        else if (await ConfirmAsync("現在開いているショップに含まれるすべてのアバターアイテムを削除して未所持にします"))
            Report(
                _errorHandler.Accepts(
                    await _avatarShopRepository.DeleteUserAvatarItemsInShopForDebugAsync(shop.ShopGroupId, shop.Original, Lifetime)
                ),
                "未所持にしました",
                "削除に失敗しました"
            );
    }

    private async Task<bool> WearAsync(UserAvatar look) =>
        await _liveClosetService.RestoreAvatar(
            UserAvatarService.ContainerFromUserAvatarPartsSets(await _partsMasterService.WaitLoadMasterAsync(Lifetime), look),
            Lifetime
        );

    /// <summary>The selected look as the server has it.</summary>
    private async Task<UserAvatar?> FetchLookAsync(string missing)
    {
        var response = await _avatarRepository.FetchUserAvatarsAsync(Lifetime);
        if (!_errorHandler.Accepts(response))
            return null;
        // SelectedId serves as a position in the server's list. If the list is shorter, the
        // caller's text is shown; a refused response has already returned above without a message
        // from here.
        var look = response.Result.Avatars.ElementAtOrDefault(_closetService.SelectedId);
        if (look is null)
            Fail(missing);
        return look;
    }

    private Task<bool> ConfirmAsync(string question) => _dialogFactory.AskAsync(question, Lifetime);
}
