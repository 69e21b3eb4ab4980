namespace Tesmira.Features;

/// <summary>
/// The chat as a list that grows at the bottom. New lines push the others up, unless the user has scrolled to older ones: then the list doesn't move,
/// and a button leads back to the end.
/// </summary>
public sealed class ChatUiToolKitLayerView : Component
{
    private const float LongTapSeconds = 0.8f;

    /// <summary>The speed of scrolling to the end: the fraction of the distance that would be left after a second.</summary>
    private const float RemainingAfterSecond = 1e-7f;

    /// <summary>The list counts as scrolled to its end when less than this is left.</summary>
    private const float EndTolerance = 0.5f;

    /// <summary>Where only a few lines have room, one isn't drawn when more than this is cut off it.</summary>
    private const float MaxCut = 3;

    /// <summary>Elsewhere, and for the latest, it is drawn while this much of it can be read.</summary>
    private const float MinLeft = 14;

    /// <summary>The button back to the end stands this far above the lower edge of the lines.</summary>
    private const float JumpMargin = 6;

    /// <summary>Width kept free beside the chat during a game, for the button that hides it and the game's clock.</summary>
    private const float ToggleWidth = 58;

    /// <summary>In a narrow window, the area for comments over a game: its distance from the upper edge, and its height.</summary>
    private static readonly (float Top, float Height) GameBand = (66, 68);

    /// <summary>The same in a world.</summary>
    private static readonly (float Top, float Height) WorldBand = (102, 130);

    /// <summary>In a world above a sheet, such as that of the gifts, people stand higher. There is room for the latest comment.</summary>
    private static readonly (float Top, float Height) WorldBandAboveSheet = (102, 46);

    /// <summary>A game that is played by talking leaves all above its theme to the chat.</summary>
    private const float TalkHeight = 106;

    /// <summary>What a row of somebody else's takes beside a speech.</summary>
    private const float RowHeight = 20;

    /// <summary>Kept free above comments that cover the live's title.</summary>
    private const float TopMargin = 8;

    /// <summary>Enough for the longest comment. Whoever forgets to close it would miss all later ones.</summary>
    private const float SecondsToRead = 30;

    private static readonly TimeSpan GameCheckInterval = TimeSpan.FromSeconds(0.15);

    /// <summary>In the room, where it is between the stick and the people.</summary>
    private static readonly (float Bottom, float Height) RoomBand = (AboveStick, 66);

    private const float AboveStick = 200;

    /// <summary>The middle of the window, where people stand and games are played. A wide window has free space at its sides.</summary>
    private const float SceneWidth = 375;

    /// <summary>The chat's width with the window's margin.</summary>
    private const float SideWidth = 255;

    /// <summary>In a wide window the chat has room for ten lines, below the title.</summary>
    private const float HeightBesideScene = 360;

    /// <summary>In a world it has only as much, right below the title: there is the sky, and further down what one can walk to.</summary>
    private const float HeightBesideWorld = 170;

    private const float TitleHeight = 106;

    /// <summary>What a game's controls at the left edge take above and below the chat in a wide window.</summary>
    private const float GameControlsAbove = 330;

    private const float GameControlsBelow = 124;

    /// <summary>How far the chat's lower edge moves up to leave the camera's shutter free, unless it is beside the scene.</summary>
    private const float ShutterHeight = 84;

    /// <summary>How far it moves up for a hint at the lower edge.</summary>
    private const float HintHeight = 88;

    /// <summary>How far it moves up for the card that shows viewers the prizes of a draw.</summary>
    private const float PrizesHeight = 226;

    /// <summary>The chat's minimum height, which is that of two lines.</summary>
    private const float MinHeight = 72;

    /// <summary>In a world the chat covers the view, so it fades out after this long without a new comment.</summary>
    private const float WorldFadeDelaySeconds = 6;

    /// <summary>A game is covered, too, but who plays looks at the chat less often. And a wide window shows most of a world beside the chat.</summary>
    private const float GameFadeDelaySeconds = 20;

    /// <summary>Whoever looks for clues reads again what has been said.</summary>
    private const float ClueFadeDelaySeconds = 60;
    private const float FadeSeconds = 0.6f;

    [Authored]
    private readonly ScrollElement _commentScroll;

    /// <summary>Fills the space above the first lines, so that they start at the lower edge.</summary>
    [Authored]
    private readonly Element _filler;

    [Authored]
    private readonly Button _jumpToLatestButton;

    [Authored]
    private readonly CommentField _commentField;

    [Authored]
    private readonly ChatCell _comment;

    [Authored]
    private readonly ChatCell _notice;

    [Authored]
    private readonly ChatCell _gift;

    [Inject]
    private readonly NetworkImageCacheService _networkImageCacheService;

    private readonly Dictionary<string, ChatCell> _cells = [];
    private readonly List<ChatCell> _speech = [];

    /// <summary>Lines that make room for the speech.</summary>
    private readonly List<ChatCell> _skipped = [];
    private readonly ChatGameBand _gameBand = new();
    private readonly Subject<ChatReceiveData> _onClickChatCell = new();
    private readonly Subject<ChatReceiveData> _onLongTapChatCell = new();
    private ChatCell? _latest;

    /// <summary>A long comment that the user has tapped to read all of it, until they tap it again, write, have had time to read it, or the next speaker's turn begins.</summary>
    private ChatCell? _opened;
    private double _openedAt;
    private ChatUIType _mode = ChatUIType.BottomMode;
    private float _heightBelow;
    private float _hintHeight;
    private bool _isHeld;
    private bool _autoScrolls = true;
    private float _removedHeight;
    private (float Offset, float Height, bool IsWriting) _culledAt;
    private CanvasGroup _lines = null!;
    private Mask _mask = null!;
    private bool _isBesideScene;
    private bool _isLowBand;
    private bool _showsWholeLines;
    private float _aboveField;
    private float _softTop;
    private double _latestAt;

    /// <summary>Emits the message whose line was tapped.</summary>
    public Observable<ChatReceiveData> OnClickChatCell => _onClickChatCell;

    /// <summary>Emits the message whose line was held.</summary>
    public Observable<ChatReceiveData> OnLongTapChatCell => _onLongTapChatCell;

    /// <inheritdoc cref="CommentField"/>
    public CommentField CommentField => _commentField;

    /// <summary>
    /// The user whose turn it is in a game that is played by talking. What they write stays readable until somebody else speaks: the chat grows, and
    /// in the low band of a game older lines of others make room for it.
    /// </summary>
    public string? Speaker
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            foreach (var cell in _speech)
                cell.SetIsSpeech(false);
            _speech.Clear();
            ShowSkipped();
            // What has been said in the last turn no longer helps.
            Open(null);
            _autoScrolls |= !_isHeld;
            PlaceLines();
        }
    }

    /// <summary>Whether comments may be clues in the game that is played. Then they stay longer.</summary>
    public bool HasClues { get; set; }

    /// <summary>What the comments cover of the screen; null while there are none to see.</summary>
    public Rect? CommentsOnScreen
    {
        get
        {
            if (_latest == null || AreCommentsHidden || !_lines.TakesTouches)
                return null;
            var band = _mask.Owner.Rect;
            var lines = _commentScroll.Content.Place.Height - _filler.Place.Height;
            var area = band.OnScreen();
            return area with { Height = area.Height * Math.Min(1, lines / band.Area.Height) };
        }
    }

    private static bool IsAboveSheet => App.Scene.Get<StageArea>() is { HasPanel: true } area && area.OnScreen().Height > 0;

    private float DistanceToEnd => _commentScroll.Range.Y - _commentScroll.Offset.Y;

    private bool AreCommentsHidden => !_commentScroll.Owner.Parent!.Require<CanvasGroup>().TakesTouches;

    /// <summary>Whether the opened comment still hides later ones, although there was time to read it.</summary>
    private bool HasBeenRead =>
        ShowsOnlyOpened
        && !_isHeld
        && App.Time.Now - _openedAt > SecondsToRead
        && _commentScroll.Content.Place.Height > _opened!.Bottom + EndTolerance;

    /// <summary>Comments fade only where they cover something: whoever looks back at them would think that they are lost.</summary>
    private float FadeDelaySeconds =>
        _mode switch
        {
            ChatUIType.DecoratingMode => WorldFadeDelaySeconds,
            ChatUIType.WorldMode when !_isBesideScene => WorldFadeDelaySeconds,
            ChatUIType.WorldMode => GameFadeDelaySeconds,
            ChatUIType.TopMode when !HasClues => GameFadeDelaySeconds,
            ChatUIType.TopMode when !_isBesideScene => ClueFadeDelaySeconds,
            _ => float.PositiveInfinity,
        };

    private bool IsAtEnd => _latest == null || DistanceToEnd <= _latest.Height;

    /// <summary>Where only a few lines have room, the list stands still at the opened comment.</summary>
    private bool ShowsOnlyOpened => _opened != null && !_isBesideScene && _mode != ChatUIType.BottomMode;

    /// <summary>
    /// What an opened comment takes, or a speech with what follows it: in the low band, that is a row of others. For these, the chat grows.
    /// </summary>
    private float HeightToRead =>
        ShowsOnlyOpened ? _opened!.Height
        : _speech.Count == 0 ? 0
        : _isLowBand ? _speech.Sum(static line => line.Height) + RowHeight
        : _commentScroll.Content.Place.Height - _speech[0].Top;

    private float GameBandHeight => Speaker == null ? GameBand.Height : TalkHeight;

    /// <summary>Whether the chat and the banners of gifts fit beside the people and what a game shows.</summary>
    public static bool HasRoomBesideScene(in Rect window) => WidthBesideScene(window) > SideWidth;

    /// <summary>
    /// During a game or in a world the chat is a low band; the input field stays at the bottom. In a wide window it has the free space beside the
    /// scene. A narrow one keeps the band while the user writes, too, since a game has its buttons above the field.
    /// </summary>
    public void SetMode(ChatUIType mode)
    {
        if (_mode != mode)
        {
            _latestAt = App.Time.Now;
            _gameBand.Reset();
        }
        _mode = mode;
        PlaceLines();
    }

    /// <summary>Moves the newest lines up, because the camera's shutter is shown in their place.</summary>
    public void MoveAboveShutter(bool isThere) => MoveUp(isThere ? ShutterHeight : 0);

    public void MoveAboveHint(bool isThere)
    {
        _hintHeight = isThere ? HintHeight : 0;
        PlaceLines();
    }

    public void MoveAbovePrizes(bool areThere) => MoveUp(areThere ? PrizesHeight : 0);

    public void AddComment(ChatReceiveData data)
    {
        if (data.ContentType is ChatContentType.Share or ChatContentType.Wearing or > ChatContentType.ModerateLog)
            return;

        _latestAt = App.Time.Now;
        // Whoever writes wants to see it, also if they have scrolled up.
        var isOwnComment = data is { IsSelf: true, IsResent: false, ContentType: ChatContentType.Streamer or ChatContentType.Viewer };
        _autoScrolls |= !_isHeld && (isOwnComment || IsAtEnd);
        if (isOwnComment)
            Open(null);
        if (_latest == null || !data.Continues(_latest.Data))
            _latest = MakeCell(data.ContentType);
        _cells[data.CommentId] = _latest;
        _latest.AddedAt = _latestAt;
        _latest.Show(data);
        if (data is { IsSelf: false, ContentType: ChatContentType.Streamer or ChatContentType.Viewer } && data.PumloId == Speaker)
        {
            _speech.Add(_latest);
            _latest.SetIsSpeech(true);
        }
        if (data.IsShownGift)
            _latest.AddGift(data.GiftDetail, _networkImageCacheService);
        _latest.ShowIconAsync(_networkImageCacheService).Forget();
    }

    public void RemoveComment(ChatReceiveData data)
    {
        // Consecutive gifts share a line, which goes only with the latest of them.
        if (data.CommentId == "" || !_cells.Remove(data.CommentId, out var cell) || cell.Data.CommentId != data.CommentId)
            return;
        _removedHeight += cell.Height;
        _speech.Remove(cell);
        _skipped.Remove(cell);
        if (_opened == cell)
            Open(null);
        cell.Owner.DestroyNow();
    }

    /// <summary>Updates a line whose message has changed.</summary>
    public void ReplaceComment(ChatReceiveData data)
    {
        if (_cells.TryGetValue(data.CommentId, out var cell))
            cell.Show(data);
    }

    public void UpdateCommentSize(CommentSize.Type size)
    {
        _commentScroll.SetClass("SmallCommentParent", size == CommentSize.Type.Small);
        _commentScroll.SetClass("MediumCommentParent", size == CommentSize.Type.Medium);
        _commentScroll.SetClass("LargeCommentParent", size == CommentSize.Type.Large);
        _autoScrolls |= IsAtEnd;
    }

    protected override void OnCreate()
    {
        _lines = _commentScroll.Owner.Require<CanvasGroup>();
        _mask = _commentScroll.Owner.Parent!.Require<Mask>();
        _softTop = _mask.SoftTop;
        _aboveField = Owner.Rect.Position.Y + _mask.Owner.Rect.OffsetMin.Y;
    }

    protected override void OnStart()
    {
        _commentScroll.Content.HitTarget = false;
        Owner.Parent!.Rect.Changed.Subscribe(_ => PlaceLines()).AddTo(this);
        App.Frame.Watch(static () => (IsAboveSheet, AboveComments.FindEdge())).Subscribe(_ => PlaceLines()).AddTo(this);
        App.Frame.Watch(() => HeightToRead).Subscribe(_ => PlaceLines()).AddTo(this);
        Observable
            .Interval(GameCheckInterval)
            .Where(_ => _isLowBand && _mode == ChatUIType.TopMode && !_isHeld)
            .Subscribe(_ => GiveWay())
            .AddTo(this);
        var list = _commentScroll.Owner;
        list.Watch(PointerAction.Press).Subscribe(_ => _isHeld = true).AddTo(this);
        list.Watch(PointerAction.Release).Merge(list.Watch(PointerAction.Cancel)).Subscribe(_ => _isHeld = false).AddTo(this);
        // Only a drag counts as scrolling, not a tap on a line.
        list.Watch(PointerAction.BeginDrag)
            .Merge(list.Watch(PointerAction.Scroll))
            .Where(_ => !ShowsOnlyOpened)
            .Subscribe(_ => ReadBack())
            .AddTo(this);
        _jumpToLatestButton.Clicked.Subscribe(_ => _autoScrolls = true).AddTo(this);
    }

    protected override void OnLate()
    {
        // If the pressed line was removed, its release event never came.
        _isHeld &= App.Input.Touches.Count > 0;
        if (_removedHeight > 0)
            _commentScroll.Offset -= new Vector2(0, _removedHeight);
        _removedHeight = 0;
        if (HasBeenRead)
            Open(null);
        if (ShowsOnlyOpened)
            StayAtOpened();
        else if (_autoScrolls && !_isHeld)
            Follow();
        _jumpToLatestButton.Owner.Active = !_autoScrolls && !IsAtEnd && !AreCommentsHidden && !ShowsOnlyOpened;
        UpdateFade();
        if (_culledAt == (_commentScroll.Offset.Y, _commentScroll.Content.Place.Height, _commentField.IsWriting))
            return;
        CullCells();
        MakeRoomForSpeech();
    }

    private ChatCell MakeCell(ChatContentType type)
    {
        var kind = type switch
        {
            ChatContentType.Streamer or ChatContentType.Viewer => _comment,
            ChatContentType.Gift or ChatContentType.AvatarGift => _gift,
            _ => _notice,
        };
        var cell = kind.Copy(_commentScroll.Content.Owner);
        if (kind == _notice)
            cell.GrowOldAsync().Forget();
        cell.Owner.OnTap(LongTapSeconds)
            .Subscribe(isLong =>
            {
                if (isLong)
                    _onLongTapChatCell.OnNext(cell.Data);
                else if (cell == _opened || cell.IsCut)
                    Open(cell == _opened ? null : cell);
                // A profile would cover the game, and whoever taps here wants to read on.
                else if (!_isLowBand || !_speech.Contains(cell))
                    _onClickChatCell.OnNext(cell.Data);
            })
            .AddTo(cell);
        return cell;
    }

    private void Open(ChatCell? cell)
    {
        if (cell == _opened)
            return;
        if (_opened != null)
        {
            _opened.SetIsOpened(false);
            _opened.Owner.Require<BackKeyTarget>().Destroy();
        }
        _opened = cell;
        if (cell != null)
        {
            cell.SetIsOpened(true);
            var backKey = cell.Owner.Add<BackKeyTarget>();
            // Not once it is hidden or scrolled away: the key would seem to do nothing.
            backKey.IsReady = cell.Owner.IsInReach;
            backKey.Presses.Subscribe(_ => Open(null)).AddTo(cell);
        }
        _openedAt = App.Time.Now;
        _latestAt = _openedAt;
        App.Ui.LayoutNow();
        PlaceLines();
        if (ShowsOnlyOpened)
            _commentScroll.Offset = new Vector2(0, _opened!.Top);
    }

    private void ReadBack()
    {
        _autoScrolls = false;
        // Older lines are drawn again, also if all fit and nothing has moved.
        _culledAt = default;
        ShowSkipped();
    }

    private void ShowSkipped()
    {
        foreach (var cell in _skipped)
            cell.SetIsSkipped(false);
        _skipped.Clear();
    }

    /// <summary>If the speech doesn't fit, skips the oldest line of others within it, but not their latest. The next layout may skip another.</summary>
    private void MakeRoomForSpeech()
    {
        if (!_isLowBand || !_autoScrolls || ShowsOnlyOpened || _speech is not [var first, ..])
            return;
        var start = first.Top;
        if (_commentScroll.Content.Place.Height - start <= _commentScroll.Owner.Rect.Area.Height + MaxCut)
            return;
        var others = _cells.Values.Where(cell => cell.Height > 0 && cell.Bottom > first.Bottom && !_speech.Contains(cell)).Distinct().ToList();
        if (others.Count <= 1 || others.MinBy(static cell => cell.Bottom) is not { } oldest)
            return;
        oldest.SetIsSkipped(true);
        _skipped.Add(oldest);
    }

    private static float WidthBesideScene(in Rect window) => (window.Width - SceneWidth) / 2;

    private void MoveUp(float height)
    {
        _heightBelow = height;
        PlaceLines();
    }

    private void PlaceLines()
    {
        _autoScrolls |= !_isHeld && IsAtEnd;
        var window = Owner.Parent!.Rect.Area;
        _isBesideScene = HasRoomBesideScene(window) && _mode != ChatUIType.DecoratingMode;
        _isLowBand = !_isBesideScene && _mode is (ChatUIType.TopMode or ChatUIType.RoomMode or ChatUIType.DecoratingMode);
        var (bottom, height) = _isBesideScene ? BandBesideScene(window.Height) : BandOverScene(window.Height);
        // In a narrow window over the live's title: below are the game's clock and buttons.
        var above = _isBesideScene ? TitleHeight : TopMargin;
        height = Math.Clamp(HeightToRead, height, Math.Max(height, window.Height - above - bottom));
        var below = bottom - Owner.Rect.Position.Y;
        var right =
            _isLowBand && _gameBand.Band is { } free ? free.Width - Owner.Rect.SizeDelta.X
            : _mode == ChatUIType.TopMode ? -ToggleWidth
            : 0;
        if (_isBesideScene)
            right = Math.Min(right, WidthBesideScene(window) - LiveLayout.LeftSideWidth);
        var lines = _mask.Owner.Rect;
        lines.OffsetMin = new Vector2(0, below);
        lines.OffsetMax = new Vector2(right, below + height - Owner.Rect.SizeDelta.Y);
        _commentScroll.SetClass("LowBand", _isLowBand);
        _commentScroll.SetClass("BesideScene", _isBesideScene && _mode != ChatUIType.WorldMode);
        _commentScroll.SetClass("BesideSpeech", _isLowBand && _speech.Count > 0);
        _commentScroll.SetClass("WithoutOld", _isLowBand || _mode == ChatUIType.TopMode);
        _commentScroll.SetClass("WalkingBand", !_isBesideScene && _mode == ChatUIType.WorldMode);
        _showsWholeLines = _isLowBand || height <= MinHeight;
        _mask.SoftTop = _showsWholeLines ? 0 : _softTop;
        _culledAt = default;
        _jumpToLatestButton.Owner.Rect.Position = new Vector2(right, below + JumpMargin);
    }

    /// <summary>Leaves free what the game shows now. The comments stay below the title from phase to phase.</summary>
    private void GiveWay()
    {
        var window = Owner.Parent!.Rect;
        var top = window.Area.Height - GameBand.Top;
        var space = new Rect(Owner.Rect.Position.X, top - GameBandHeight, Owner.Rect.SizeDelta.X - ToggleWidth, GameBandHeight);
        if (_gameBand.Look(window, space))
            PlaceLines();
    }

    /// <summary>The distance of the comments' lower edge from that of the window, and their height.</summary>
    private (float Bottom, float Height) BandBesideScene(float windowHeight)
    {
        if (_mode == ChatUIType.TopMode)
            return (GameControlsBelow, windowHeight - GameControlsAbove - GameControlsBelow);
        if (_mode == ChatUIType.WorldMode)
            return (windowHeight - TitleHeight - HeightBesideWorld, HeightBesideWorld);
        var bottom = _mode == ChatUIType.BottomMode ? _aboveField : AboveStick;
        return (bottom, Math.Min(HeightBesideScene, windowHeight - TitleHeight - bottom));
    }

    /// <inheritdoc cref="BandBesideScene"/>
    private (float Bottom, float Height) BandOverScene(float windowHeight)
    {
        if (_mode is ChatUIType.RoomMode or ChatUIType.DecoratingMode)
            return RoomBand;
        if (_mode == ChatUIType.BottomMode)
        {
            var bottom = _aboveField + Math.Max(_heightBelow, _hintHeight);
            return (bottom, Math.Max(MinHeight, Owner.Rect.Position.Y + Owner.Rect.SizeDelta.Y - bottom));
        }
        if (_gameBand.Band is { } free)
            return (free.Y, free.Height);
        if (_mode != ChatUIType.WorldMode)
            return (windowHeight - GameBand.Top - GameBandHeight, GameBandHeight);
        var band = IsAboveSheet ? WorldBandAboveSheet : WorldBand;
        var top = Math.Max(band.Top, AboveComments.FindTop(Owner.Parent!.Rect));
        var height = Math.Max(band.Top + band.Height - top, WorldBandAboveSheet.Height);
        return (windowHeight - top - height, height);
    }

    /// <summary>The part of it that doesn't fit can be scrolled. It stays in place when others come or go.</summary>
    private void StayAtOpened()
    {
        var end = _opened!.Bottom - _commentScroll.Owner.Rect.Area.Height;
        _commentScroll.Offset = new Vector2(0, Math.Clamp(_commentScroll.Offset.Y, Math.Min(_opened.Top, end), end));
    }

    /// <summary>Scrolls smoothly to the end. Once there, the filler above the first lines can shrink unnoticed.</summary>
    private void Follow()
    {
        App.Ui.LayoutNow();
        if (DistanceToEnd > EndTolerance)
        {
            _commentScroll.Offset += new Vector2(0, DistanceToEnd * (1 - MathF.Pow(RemainingAfterSecond, App.Time.UnscaledDelta)));
            return;
        }
        var lines = _commentScroll.Content.Place.Height - _filler.Place.Height;
        _filler.Style.Height = Math.Max(0, _commentScroll.Owner.Rect.Area.Height - lines);
        if (DistanceToEnd != 0)
            _commentScroll.Offset = _commentScroll.Range;
    }

    /// <summary>
    /// Fades the chat out in worlds and games, but not while the user reads older lines or one that they have opened, or writes, during a speech, nor right
    /// after they have shown it again.
    /// </summary>
    private void UpdateFade()
    {
        if ((!_autoScrolls && !IsAtEnd) || _isHeld || _commentField.IsWriting || AreCommentsHidden || _speech.Count > 0 || _opened != null)
            _latestAt = App.Time.Now;
        var hasFaded = App.Time.Now - _latestAt > FadeDelaySeconds;
        var step = App.Time.Delta / FadeSeconds;
        _lines.Alpha = Math.Clamp(_lines.Alpha + (hasFaded ? -step : step), 0, 1);
        _lines.TakesTouches = !hasFaded;
    }

    /// <summary>
    /// Only lines up to one screen above and below the visible ones are drawn. None is of which the upper edge would leave only a sliver, and where half
    /// a line would be half the chat, none that it cuts, except the latest, the speaker's latest, and those to which the user has scrolled.
    /// </summary>
    private void CullCells()
    {
        var top = _commentScroll.Offset.Y;
        var height = _commentScroll.Owner.Rect.Area.Height;
        var minBottom = top + _mask.SoftTop + MinLeft;
        foreach (var cell in _cells.Values)
            cell.IsDrawn =
                cell == _opened
                || (
                    cell.Bottom > top - height
                    && cell.Bottom < top + 2 * height
                    && !IsOutdated(cell)
                    && (
                        !_autoScrolls
                        || ((cell == _latest || cell == _speech.LastOrDefault() || !_showsWholeLines) && cell.Bottom > minBottom)
                        || cell.Top > top - MaxCut
                    )
                );
        _culledAt = (top, _commentScroll.Content.Place.Height, _commentField.IsWriting);
    }

    /// <summary>Whether it would only cover the game again, because a much newer line has come. Whoever writes or scrolls back sees it.</summary>
    private bool IsOutdated(ChatCell cell) =>
        _isLowBand
        && _mode == ChatUIType.TopMode
        && _autoScrolls
        && !_commentField.IsWriting
        && cell.AddedAt < _latest!.AddedAt - ClueFadeDelaySeconds
        && !_speech.Contains(cell);
}
