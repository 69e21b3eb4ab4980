/*
 * Queues battle messages and shows them as a short stack of lines that move along and vanish. Add
 * puts a line into a queue ordered by timestamp and starts ShowAll unless it is already running;
 * ShowAll loads the face for each line and calls Show. Show reuses a fixed ring of
 * VodoFooterBattleLogPanel objects: the last panel becomes the newest line, the others move one
 * step on. A panel's show and hide share one cancellation source, so that the later of the two
 * wins.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>
/// The number of each type is its index in _listFormatBattleLog, so the order here must match the
/// authored list.
/// </summary>
public enum VodoFooterBattleLogType
{
    Error,
    FooterCatchup,
    FooterBossphase,
    FooterLeft,
}

public sealed record VodoFooterBattleLogData(
    [property: JsonPropertyName("Timestamp")] long Timestamp,
    [property: JsonPropertyName("pumloId")] string PumloId,
    [property: JsonPropertyName("LogType")] VodoFooterBattleLogType LogType,
    [property: JsonPropertyName("Args")] string?[]? Args
);

/// <summary>Shows lines half a second apart, the oldest first. Each pushes the earlier ones on.</summary>
public sealed class VodoFooterBattleLog : Component
{
    [Inject]
    private readonly VodoResourceManager _vodoResourceManager;

    [Authored]
    private readonly VodoFooterBattleLogPanel _battleLogPanel;

    /// <summary>The text key for each type.</summary>
    [Authored]
    private readonly List<string> _listFormatBattleLog = [];

    [Authored]
    private readonly int _maxLineOfBattleLog = 3;

    [Authored]
    private readonly Vector2 _moveRange;

    [Authored]
    private readonly Vector2 _positionAboveScores;

    /// <summary>In a wide window, where the comments are above the scores.</summary>
    [Authored]
    private readonly Vector2 _positionBesideScores;
    /// <summary>
    /// The timestamp is the priority, and the smallest comes out first, so a line that arrives late
    /// still overtakes newer ones that are waiting.
    /// </summary>
    private readonly PriorityQueue<VodoFooterBattleLogData, long> _pendingLines = new();

    /// <summary>One more panel than there are lines, the newest first.</summary>
    private readonly List<VodoFooterBattleLogPanel> _panels = [];
    /// <summary>
    /// True while ShowAll runs. It keeps Add from starting a second loop, which would break the
    /// spacing between lines.
    /// </summary>
    private bool _isUpdating;

    public void Add(VodoFooterBattleLogData line)
    {
        _pendingLines.Enqueue(line, line.Timestamp);
        if (!_isUpdating)
            ShowAll().Forget();
    }

    public void Clear()
    {
        _pendingLines.Clear();
        _panels.ForEach(panel => panel.Owner.Active = false);
    }

    private async Task ShowAll()
    {
        _isUpdating = true;
        try
        {
            while (_pendingLines.TryDequeue(out var line, out _))
            {
                // The line leaves the queue before its face is loaded, and the loop waits for the
                // face, so lines can't pass each other because of slow downloads.
                Show(line, await _vodoResourceManager.LoadAvatarIcon(line.PumloId, Defines.ImageSize, Lifetime));
                await App.Frame.Delay(0.5f, Lifetime);
            }
        }
        finally
        {
            // Reset even when a load fails or the object's lifetime ends, or else Add would not
            // start the loop again.
            _isUpdating = false;
        }
    }

    private void Show(VodoFooterBattleLogData line, Sprite? face)
    {
        var window = Owner.GetAbove<Canvas>()!.Owner.Rect.Area;
        Owner.Rect.Position = ChatPlace.HasRoomBesideScene(window) ? _positionBesideScores : _positionAboveScores;
        // The <= makes one panel more than the limit: with 3 lines, 4 panels. The spare lets the
        // oldest line fade while the newest unfolds.
        while (_panels.Count <= _maxLineOfBattleLog)
            _panels.Add(_battleLogPanel.Copy(Owner));
        var panel = _panels[^1];
        _panels.Remove(panel);
        _panels.Insert(0, panel);
        panel.Owner.SiblingIndex = _panels.Count;
        // A type without an entry in the list gets an empty key, and missing arguments an empty
        // array.
        panel.SetBattleLog(face, _listFormatBattleLog.ElementAtOrDefault((int)line.LogType) ?? "", line.Args ?? []);
        panel.ShowAsync().Forget();
        // With a limit of 3, panel 1 goes to one step and panel 2 to two steps from the start.
        // Panel 3 is not moved but hidden below.
        for (var i = 1; i < _maxLineOfBattleLog; i++)
            _panels[i].Move(_moveRange * i);
        _panels[^1].HideAsync().Forget();
    }
}

/// <summary>One line, which disappears by itself.</summary>
public sealed class VodoFooterBattleLogPanel : Component
{
    private const float MoveSeconds = 1;
    private const float HideSeconds = 0.25f;

    [Authored]
    private readonly Image _faceIcon;

    [Authored]
    private readonly TextGraphic _textLog;

    [Authored]
    private readonly float _visibleSeconds = 4;
    private CancellationTokenSource? _animationCts;

    public void SetBattleLog(Sprite? face, string key, string?[] args)
    {
        _faceIcon.ShowOrHide(face);
        // Only the first non-empty argument is used, and it is itself a key to be localized.
        _textLog.LocalizeFormatted(key, Array.Find(args, arg => !string.IsNullOrEmpty(arg)) is { } name ? GameLocalizer.GetString(name) : null);
    }

    public async Task ShowAsync()
    {
        // Panels are reused, so the wait left from the earlier line must end here, or it would
        // hide the new line too soon.
        var token = CancellationTokenSourceHelper.Recreate(ref _animationCts);
        Owner.KillTweens();
        Owner.Rect.Position = default;
        // Unfolds to the left as fast as the line before moves away, so that they never cover each other.
        Owner.LocalScale = new Vector3(0, 1, 1);
        Owner.Active = true;
        Owner.ScaleTo(Vector3.One, MoveSeconds);
        // The time to unfold comes on top: with the default of 4, the line starts to go after 5
        // seconds.
        await App.Frame.Delay(MoveSeconds + _visibleSeconds, token);
        await HideAsync();
    }

    public async Task HideAsync()
    {
        // Both the line's own timer and the arrival of newer lines call this, so the panel may
        // already be gone.
        if (!Owner.Active)
            return;
        await Owner.ScaleTo(Vector3.UnitZ, HideSeconds).With(Ease.InBack).Finished(CancellationTokenSourceHelper.Recreate(ref _animationCts));
        Owner.Active = false;
    }

    public void Move(Vector2 target) => Owner.Rect.MoveTo(target, MoveSeconds).BoundTo(Owner);

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _animationCts);
}
