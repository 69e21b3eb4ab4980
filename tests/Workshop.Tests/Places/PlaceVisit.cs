using Tesmira.MiniGames;

namespace Tesmira.Workshop;

/// <summary>
/// A user opens whatever the buttons of a place open, one thing after the other, and looks at each: nothing of it is covered, what lies behind it
/// does not answer, and Escape closes it and nothing else.
/// </summary>
internal sealed class PlaceVisit(string place, string user, bool isWhole, Action<Opened> report)
{
    private const int MaxBackPresses = 4;

    /// <summary>The back key takes effect after a quarter of a second, and what it closes fades out.</summary>
    private const float SecondsToClose = 0.6f;

    private const float SecondsToOpen = 1;

    /// <summary>After this time, a viewer's request has reached the owner's program.</summary>
    private const float SecondsToAsk = 3;

    private const float SecondsBetweenLooks = 0.2f;

    /// <summary>How often the user looks whether something has closed. Some screens take their time.</summary>
    private const int MaxLooks = 3;

    /// <summary>Tried last, since some users leave with them without being asked.</summary>
    private static readonly string[] Exits = ["CloseButton", "LeaveTalkButton"];

    /// <summary>The only button of a notice.</summary>
    private const string Ok = "OkButton";

    /// <summary>What their buttons open is tried, too.</summary>
    private static readonly string[] Menus =
    [
        "BottomGachaButton",
        "ExtraButton",
        "GachaButton",
        "MainMenuButton",
        "MenuButton",
        "RoomBuildButton",
        "RoomBuildLargeButton",
        "RoomGachaButton",
        "SettingButton",
    ];

    /// <summary>Things that stay open while one does something else, each with the button that closes it.</summary>
    private static readonly Dictionary<string, string> Staying = new() { ["WhiteBoardButton"] = "WhiteBoardCloseButton" };

    /// <summary>What begins like this dresses the avatar, whose face must be seen meanwhile.</summary>
    private static readonly string[] Dressing = ["ButtonCloset", "ClosetButton", "Gacha-"];

    /// <summary>Buttons that open nothing, close something, or lead to another place.</summary>
    private static readonly string[] Others =
    [
        "BackButton",
        "Bubble",
        "ButtonBack",
        "ButtonRoom",
        "CameraChangeToggle",
        "CloseRoomBuild",
        "CloseStateButton",
        "CollabBonusButton",
        "CommentCloseButton",
        "CommentInputField",
        "DispatchEventButton",
        "EditTitleInputField",
        "GuestMicButton",
        "HostMenuCloseButton",
        "JoinButton",
        "JumpButton",
        "KickButton",
        "LikeButton",
        "LiveMessageToggle",
        "Marker",
        "MatchingButton",
        "MicButton",
        "ModalClose",
        "NextButton",
        "NormalStreamingButton",
        "OutOfModal",
        "OutsideOfMenu",
        "PlateBackground",
        "PlateCloseButton",
        "PrevButton",
        "RequestOwnershipButton",
        "RestartButton",
        "RidableItemButton",
        "RoomCommentSwitchToWorldButton",
        "RoomEntryButton",
        "ScrollBar",
        "SitButton",
        "StartButton",
        "StartRaceButton",
        "StopButton",
        "TurnButton",
        "TutorialCloseButton",
        "UpButton",
        "WordInputField",
        "YouTubeButton",
    ];

    private readonly List<string[]> _ways =
    [
        [],
    ];
    private Sight? _start;

    /// <summary>Whether somebody has asked to join the user's live and has no answer yet.</summary>
    private bool _isAsked;

    /// <summary>Before a photo.</summary>
    private static bool IsCountingDown => App.Scene.GetAll<SelfTimer>().Any(static timer => timer.IsRunning);

    private static bool IsQuestionShown => App.Scene.Get<CollabRequestDialog>() != null;

    /// <summary>A viewer's request waits for the end of a battle or a game's round, which lasts longer than the visit.</summary>
    private static bool IsBusy =>
        App.Scene.GetAll<IKeepsUserBusy>().Any(static activity => activity.IsUserBusy)
        || App.Scene.GetAll<PartyFrame>().Any(static frame => frame.IsInRound);

    /// <summary>Whether there is something that the user has not opened yet.</summary>
    public bool HasMore => _ways.Count > 0;

    /// <summary>The user has come to the place again, where it may look a little different.</summary>
    public void BeginAgain() => _start = null;

    /// <summary>Opens the next thing and closes it again. Completes with false when there is no way back from it: the others may have lost their host.</summary>
    public async Task<bool> OpenNextAsync(Journey journey)
    {
        using var idle = new IdleDetector();
        _start ??= await Sight.LookAsync(idle);
        var way = _ways.Find(static way => !IsExit(way)) ?? _ways[0];
        _ways.Remove(way);
        List<Sight> sights = [_start];
        foreach (var button in way)
        {
            if (!AppDriver.Shows(button))
                return await ReturnAsync(idle);
            if (await journey.TryAsync("tap " + button) is { } failure)
            {
                await ReportAsync(way, () => Task.FromResult(failure));
                return await ReturnAsync(idle);
            }
            var sight = await Sight.LookAsync(idle);
            while (IsCountingDown)
            {
                await SightSteps.Wait(SecondsToOpen);
                sight = await Sight.LookAsync(idle);
            }
            // Some things take a moment until they open, such as a photo, and everything does in a game that is slowed down.
            if (App.Time.Scale < 1 || sights.Any(sight.HasSameControls))
            {
                await WaitAsync(SecondsToOpen);
                sight = await Sight.LookAsync(idle);
            }
            sights.Add(sight);
            if (!sights[^1].ControlsSince(sights[^2]).Select(static control => control.Name).Except(["Checkbox"]).SequenceEqual([Ok]))
                continue;
            // The notice comes before what the button opens.
            await AppDriver.TapAsync(Ok);
            await WaitAsync(SecondsToClose);
            sights[^1] = await Sight.LookAsync(idle);
        }
        var inside = way.Length == 0 ? _start.Controls : [.. sights[^1].ControlsSince(sights[^2])];
        if (way.Length == 0 || Menus.Contains(way[^1]))
            foreach (var button in inside.Select(static control => control.Name).Distinct().Except(Others))
                if (IsChosen([.. way, button]))
                    _ways.Add([.. way, button]);
        var hasLeft = IsExit(way) && !inside.Any(static control => control.Name == Ok);
        if (inside.Count > 0 && !hasLeft)
            await ReportAsync(way, () => FindFaultsAsync(journey, idle, sights, way));
        if (await ReturnAsync(idle))
        {
            if (_isAsked && !IsBusy && await journey.TryAsync("see Nickname") is { } failure)
                await ReportAsync(way, () => Task.FromResult("The viewer's request has never come: " + failure));
            await RefuseRequestAsync();
            return true;
        }
        if (HasMore)
            await ReportAsync(way, static () => Task.FromResult("There is no way back"));
        return false;
    }

    private static bool IsExit(string[] way) => way is [var button] && Exits.Contains(button);

    /// <summary>Every fifth is tried in each run, always the same.</summary>
    private bool IsChosen(string[] way) => isWhole || Menus.Contains(way[^1]) || (uint)((NameHash)$"{place} {user} {NameOf(way)}").Value % 5 == 0;

    private async Task<string> FindFaultsAsync(Journey journey, IdleDetector idle, List<Sight> sights, string[] way)
    {
        if (way.Length == 0)
            return string.Join("; ", sights[0].FindFaults(null).Concat(sights[0].FindCoveredFaces()));
        // Looked for before it is closed.
        var faults = sights[^1].FindFaults(sights[^2]).ToList();
        if (Dressing.Any(way[^1].StartsWith) && await journey.TryAsync("face-shows") is { } hidden)
            faults.Add(hidden.Split(" In reach")[0]);
        if (await Sight.WalksBehindAsync())
            faults.Add("The keys walk behind it");
        if (isWhole)
            faults.AddRange(await ReceiveRequestAsync(journey, idle, sights[^1]));
        if (await CloseAsync(journey, idle, sights, way[^1]) is { } failure)
            faults.Add(failure);
        return string.Join("; ", faults);
    }

    /// <summary>Meanwhile a viewer asks to join the user's live. The question lies in front of all, or waits.</summary>
    private async Task<IEnumerable<string>> ReceiveRequestAsync(Journey journey, IdleDetector idle, Sight before)
    {
        _isAsked = await journey.TryAsync("servers asks-to-join Zoe") is null;
        if (!_isAsked)
            return [];
        // The request also waits while the user seems to write, as when a field has just opened.
        for (var waited = 0f; waited < SecondsToAsk && !IsQuestionShown; waited += Interruption.IsWriting ? 0 : SecondsBetweenLooks)
            await SightSteps.Wait(SecondsBetweenLooks);
        var faults = IsQuestionShown ? (await Sight.LookAsync(idle)).FindFaults(before).ToArray() : [];
        return await SeesAsync(idle, [before]) is { } now ? [.. faults, $"The request leaves {Difference(now, before)}"] : faults;
    }

    /// <summary>In a game that is slowed down, windows open and fade slowly, too.</summary>
    private static Task WaitAsync(float seconds) => SightSteps.Wait(seconds / App.Time.Scale);

    private async Task RefuseRequestAsync()
    {
        if (!_isAsked || !IsQuestionShown)
            return;
        // The back key would only put the question aside, and Zoe is to ask again.
        await WaitAsync(SecondsToClose);
        var question = App.Scene.Get<CollabRequestDialog>();
        if (question != null)
            question.Owner.Find("CancelButton")!.Require<Button>().Click();
        _isAsked = false;
        await WaitAsync(SecondsToClose);
    }

    /// <summary>Presses Escape, which must lead to one of the earlier sights.</summary>
    private async Task<string?> CloseAsync(Journey journey, IdleDetector idle, List<Sight> sights, string opener)
    {
        if (Staying.TryGetValue(opener, out var closer))
        {
            if (await journey.TryAsync("tap " + closer) is { } hidden)
                return hidden;
        }
        else
            await AppDriver.PressAsync(Key.Escape);
        if (await SeesAsync(idle, sights.SkipLast(1)) is not { } now)
            return null;
        if (now.HasSameControls(sights[^1]))
            return now.IsSame(sights[^1]) ? "Escape does nothing" : null;
        return $"Escape leaves {Difference(now, sights[^2])}";
    }

    private async Task<bool> ReturnAsync(IdleDetector idle)
    {
        for (var presses = 0; await SeesAsync(idle, [_start!]) != null; presses++)
        {
            if (presses == MaxBackPresses)
                return false;
            await AppDriver.PressAsync(Key.Escape);
        }
        return true;
    }

    /// <summary>Completes with null when the user sees one of these again, otherwise with what there is instead.</summary>
    private async Task<Sight?> SeesAsync(IdleDetector idle, IEnumerable<Sight> sights)
    {
        Sight now = null!;
        for (var look = 0; look < MaxLooks; look++)
        {
            if (look > 0)
                await WaitAsync(SecondsToClose);
            await RefuseRequestAsync();
            now = await Sight.LookAsync(idle);
            if (sights.Any(now.HasSameControls))
                return null;
        }
        return now;
    }

    private async Task ReportAsync(string[] way, Func<Task<string>> findFaults)
    {
        var picture = await AppDriver.PictureAsync();
        var bytes = picture.EncodeQuickly();
        picture.Destroy();
        report(new Opened(place, user, NameOf(way), await findFaults(), bytes));
    }

    private static string NameOf(string[] way) => way.Length == 0 ? "nothing" : string.Join(" > ", way);

    private static string Difference(Sight now, Sight before) =>
        $"{List(now.ControlNames.Except(before.ControlNames))} without {List(before.ControlNames.Except(now.ControlNames))}";

    private static string List(IEnumerable<string> names) => names.Any() ? string.Join(", ", names) : "nothing";
}
