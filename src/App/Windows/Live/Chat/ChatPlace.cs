namespace Tesmira.Features;

/// <summary>
/// Where in a live's window the chat's lines are. A wide window has free space for them beside the scene. In a narrow one they cover it: above the input
/// field and below the gifts while nothing is played, and else in a low band that leaves faces and controls free, also while the user writes.
/// </summary>
/// <param name="chat">The lines with the input field below them. Its parent is the window.</param>
/// <param name="aboveField">The field's upper edge, from the window's lower one.</param>
public sealed class ChatPlace(SceneObject chat, float aboveField)
{
    /// <summary>The minimum height, which is that of two lines.</summary>
    public const float MinHeight = 72;

    /// <summary>That of three lines below their author's name, in a game.</summary>
    public const float GameCommentHeight = 67;

    /// <summary>That of six lines in the usual size with their author's name: hardly a comment has more.</summary>
    public const float LongCommentHeight = 121;

    /// <summary>That of a long comment and a short one while nothing is played.</summary>
    public const float NewsHeight = 190;

    /// <summary>That of the highest comment while nothing is played.</summary>
    private const float HighestCommentHeight = 156;

    /// <summary>The middle of the window, where people stand and games are played. A wide window has free space at its sides.</summary>
    private const float SceneWidth = 375;

    /// <summary>The chat's width with the window's margin.</summary>
    private const float SideWidth = 255;

    /// <summary>Width kept free beside the chat, for the button that hides it, that of a seat, a game's clock and the closet's buttons.</summary>
    private const float ToggleWidth = 58;

    /// <summary>What the live's title takes of the upper edge of a wide window.</summary>
    private const float TitleHeight = 106;

    /// <summary>The same in a narrow window during a game.</summary>
    private const float TitleOverGame = 66;

    /// <summary>In a room, where the band begins between the stick and the people.</summary>
    private const float AboveStick = 200;

    /// <summary>Five short comments. In a room, they reach as high as the knees.</summary>
    private const float RoomBandHeight = 128;

    /// <summary>Over what the user is busy with: the latest three, or a long one and the gift that came with it.</summary>
    private const float LatestHeight = 78;

    private const float GiftLineHeight = 36;

    /// <summary>Between the comments and the prizes of a draw.</summary>
    private const float GapToPrizes = 8;

    private readonly ChatGameBand _gameBand = new();

    /// <summary>The lower edge of the cloud with the gifts that lie before the owner, from the window's lower one.</summary>
    private float _endBelowGifts = float.PositiveInfinity;

    public ChatUIType Mode { get; set; }

    /// <summary>Whether the players of a game talk it over. Then the chat has the largest free part of the window, also before their bodies.</summary>
    public bool IsDiscussion { get; set; }

    /// <summary>Whether a player of a game tells something. Then the chat has all above the game's theme.</summary>
    public bool HasSpeaker { get; set; }

    /// <summary>Whether the camera's shutter is shown above the input field.</summary>
    public bool IsAboveShutter { get; set; }

    /// <summary>The same for a hint.</summary>
    public bool IsAboveHint { get; set; }

    public bool IsBesideScene => Mode != ChatUIType.DecoratingMode && HasRoomBesideScene(Window.Area);

    /// <summary>Whether the chat covers the ground of a game in which one walks, but which leaves it where it is in the studio.</summary>
    public bool IsOverWalkingGame =>
        Mode == ChatUIType.BottomMode && !IsBesideScene && App.Scene.GetAll<WorldControls>().Any(static controls => controls.Running);

    /// <summary>Whether a comment begins right beside its author's name, because only a few lines have room.</summary>
    public bool IsLowBand => !IsBesideScene && Mode != ChatUIType.BottomMode;

    /// <summary>Whether gifts or controls leave little room while nothing is played. There, a soft edge would hide who wrote a comment.</summary>
    public bool IsShortBand => !IsBesideScene && !IsLowBand && BandOverScene(Window.Area.Height).Height < HighestCommentHeight;

    /// <summary>The width right of the lines that no button needs, because they lie before the players of a game: its own and the live's are above them.</summary>
    public float FreeWidthBeside =>
        Mode == ChatUIType.TopMode && !IsBesideScene && _gameBand.Band is { } band && band.Max.Y < Window.Area.Height / 2 ? ToggleWidth : 0;

    /// <summary>Some worlds have a stick of their own, which may be there while that of the live is hidden.</summary>
    public static bool IsStickHidden =>
        App.Scene.GetAll<WorldControls>().Any(static controls => controls.IsSteeredByKeys)
        && !App.Scene.GetAll<WorldControls>().Any(static controls => !controls.IsSteeredByKeys && controls.MoveJoystick.Running);

    private AnchoredRect Window => chat.Parent!.Rect;

    /// <summary>The lower and upper edge of the sheet with the prizes of a draw, or of a viewer's card of it.</summary>
    private (float Bottom, float Top)? Prizes =>
        App.Scene.Get<GachaResultDialogBase>() is { ResultSheet: { ActiveInScene: true } sheet }
            ? (HeightOf(sheet.Rect.OnScreen().Min), HeightOf(sheet.Rect.OnScreen().Max))
            : null;

    private float GameBandHeight => HasSpeaker ? 106 : 68;

    /// <summary>Whether the chat and the banners of gifts fit beside the people and what a game shows.</summary>
    public static bool HasRoomBesideScene(in Rect window) => WidthBesideScene(window) > SideWidth;

    /// <summary>In units from the window's lower left corner.</summary>
    /// <param name="heightToRead">What should be seen at once. For this the lines grow upwards, as far as the title: below are a game's controls.</param>
    /// <param name="isOpened">Whether the user has opened it to read it. In a narrow window, it may then cover the title.</param>
    public Rect Find(float heightToRead, bool isOpened)
    {
        var window = Window.Area;
        var (bottom, height) = IsBesideScene ? BandBesideScene(window.Height) : BandOverScene(window.Height);
        var end =
            IsBesideScene ? window.Height - TitleHeight
            : isOpened ? window.Height - 8
            : Math.Min(window.Height - TitleOverGame, FindEndBelowQuestion());
        height = Math.Clamp(heightToRead, height, Math.Max(height, end - bottom));
        var isBesideButton = Mode == ChatUIType.TopMode || (!IsBesideScene && Mode is ChatUIType.DressingMode or ChatUIType.RoomMode);
        var width = chat.Rect.SizeDelta.X - (isBesideButton ? ToggleWidth : 0);
        if (IsBesideScene)
            width = Math.Min(width, WidthBesideScene(window) - chat.Rect.Position.X);
        return new Rect(chat.Rect.Position.X, bottom, width, height);
    }

    /// <summary>Leaves free the gifts, or what a game shows now. To be called several times a second.</summary>
    public void GiveWay()
    {
        var gifts = Mode == ChatUIType.BottomMode && !IsBesideScene ? App.Scene.Get<GiftTable>()?.LowerEdge : null;
        _endBelowGifts = gifts is { } edge ? MathF.Round(HeightOf(new(0, edge))) : float.PositiveInfinity;
        if (Mode != ChatUIType.TopMode || IsBesideScene)
        {
            _gameBand.Reset();
            return;
        }
        var top = Window.Area.Height - TitleOverGame;
        var bottom = IsDiscussion ? aboveField : top - GameBandHeight;
        _gameBand.Look(Window, new Rect(chat.Rect.Position.X, bottom, chat.Rect.SizeDelta.X - ToggleWidth, top - bottom));
    }

    private static float WidthBesideScene(in Rect window) => (window.Width - SceneWidth) / 2;

    private (float Bottom, float Height) BandBesideScene(float window) =>
        Mode switch
        {
            // Between the controls that a game has at the left edge.
            ChatUIType.TopMode => (124, window - 330 - 124),
            // Five comments. Higher up are the faces of those who stand there.
            ChatUIType.WorldMode when IsStickHidden => (aboveField, 264),
            // Right below the title, where the sky is: further down is what one can walk to.
            ChatUIType.WorldMode => (window - TitleHeight - 170, 170),
            ChatUIType.RoomMode when !IsStickHidden => (AboveStick, Math.Min(360, window - TitleHeight - AboveStick)),
            _ => (aboveField, Math.Min(360, FindEndBelowCard(window - TitleHeight) - aboveField)),
        };

    private (float Bottom, float Height) BandOverScene(float window)
    {
        switch (Mode)
        {
            case ChatUIType.TopMode:
                return _gameBand.Band is { } free ? (free.Y, free.Height) : (window - TitleOverGame - GameBandHeight, GameBandHeight);
            case ChatUIType.WorldMode:
                // Above a sheet, such as that of the gifts, people stand higher. There is room for the latest comment.
                var end = StageArea.BesidePanel == null ? 232 : 148;
                var top = Math.Max(102, AboveComments.FindTop(Window));
                var sky = Math.Max(end - top, 46);
                return (window - top - sky, sky);
            case ChatUIType.BottomMode:
                var below =
                    IsAboveHint ? 88
                    : IsAboveShutter ? 84
                    : 0;
                var bottom = Math.Max(aboveField + below, FindTopOfPrizes());
                var height = Math.Max(MinHeight, Math.Min(chat.Rect.Position.Y + chat.Rect.SizeDelta.Y, FindEndBelowQuestion()) - bottom);
                return (bottom, Math.Clamp(_endBelowGifts - bottom, GiftLineHeight, height));
            case ChatUIType.DressingMode:
                var sheet = StageArea.BesidePanel is { } stage ? Window.FromScreen(stage.Min).Y - Window.Area.Min.Y : AboveStick;
                return (sheet, LatestHeight);
            case ChatUIType.RevealMode:
                return (Math.Max(aboveField, FindTopOfPrizes()), LatestHeight);
            case ChatUIType.RoomMode:
                return (AboveStick, RoomBandHeight);
            default:
                return (AboveStick, LatestHeight);
        }
    }

    /// <summary>Where comments begin above the prizes of a draw; 0 without any.</summary>
    private float FindTopOfPrizes() => Prizes is { } prizes ? prizes.Top + GapToPrizes : 0;

    /// <summary>
    /// Where comments end in a wide window, in which a viewer's card of the prizes lies above them. The owner's sheet lies beside them, as does the card in a
    /// window that is only just wide.
    /// </summary>
    private float FindEndBelowCard(float end) =>
        Prizes is { } prizes && prizes.Bottom - GapToPrizes - aboveField > MinHeight ? Math.Min(end, prizes.Bottom - GapToPrizes) : end;

    /// <summary>Where comments end below a card that asks the owner something. It lies lower the nearer the owner has zoomed in, and sways with them.</summary>
    private float FindEndBelowQuestion()
    {
        // Asked for in each frame, so without LINQ, which allocates.
        var end = float.PositiveInfinity;
        foreach (var gift in App.Scene.GetAll<GiftController>())
            if (gift.IsToBeRead)
                foreach (var card in gift.TextsOnScreen)
                    end = Math.Min(end, MathF.Round(HeightOf(card.Min)));
        return end;
    }

    private float HeightOf(Vector2 screenPoint) => Window.FromScreen(screenPoint).Y - Window.Area.Min.Y;
}
