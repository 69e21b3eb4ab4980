namespace Tesmira.Features;

/// <summary>What a live's controls and chat take of the window, in units of its canvas, and what they leave free for people.</summary>
public static class LiveLayout
{
    /// <summary>The left side of the window, with the live's title, the chat and the stick.</summary>
    public const float LeftSideWidth = 307;
    private const float TitleHeight = 100;
    private const float ChatHeight = 252;

    /// <summary>The column of buttons at the right edge, where somebody can jump.</summary>
    private const float JumpButtonWidth = 110;
    private const float Margin = 12;
    private const float ChatLeft = 16;

    /// <summary>From the end of the title to the middle of somebody who stands beside it.</summary>
    private const float HalfPerson = 60;

    /// <summary>The corner that the title takes from viewers, with some air below it.</summary>
    private static readonly Vector2 ViewersTitle = new(272, 72);

    /// <summary>The host's sheet at the lower right, with as many rows as it shows at once below somebody.</summary>
    private static readonly Vector2 ProfileSheet = new(375, 300);
    private static readonly Vector2 SmallestWindow = new(375, 667);

    /// <summary>Render pixels of one unit of the window's canvases.</summary>
    public static float PixelsPerUnit => Canvas.ScaleInWindow(new(App.Screen.Width, App.Screen.Height), SmallestWindow);

    /// <summary>
    /// Between title and chat, and beside them if the window is wide enough. In a wide one, the chat fills the side up to the title. Parts of the window, from its
    /// lower left.
    /// </summary>
    public static IEnumerable<Rect> FreeAreas(Vector2 screen)
    {
        var window = WindowOf(screen);
        if (FindAreaAboveChat(screen) is { } aboveChat)
            yield return aboveChat;
        if (HasRoomBesideChat(screen))
            yield return Part(window, new(LeftSideWidth, Margin), window - new Vector2(JumpButtonWidth, Margin));
    }

    /// <summary>Between title and chat. Null in a window where the chat is beside people.</summary>
    public static Rect? FindAreaAboveChat(Vector2 screen)
    {
        var window = WindowOf(screen);
        return ChatPlace.HasRoomBesideScene(new Rect(0, 0, window.X, window.Y)) ? null : AreaAboveChat(window);
    }

    /// <summary>Whether somebody may stand beside the chat, not only above it.</summary>
    public static bool HasRoomBesideChat(Vector2 screen) => WindowOf(screen).X > LeftSideWidth + JumpButtonWidth + SmallestWindow.X / 2;

    /// <summary>Beside the sheet that describes somebody if the window is wide enough, and else above it.</summary>
    public static Rect AreaBesideProfile(Vector2 screen)
    {
        var window = WindowOf(screen);
        return HasRoomBesideProfile(screen)
            ? Part(window, new(Margin), window - new Vector2(ProfileSheet.X + Margin, Margin))
            : Part(window, new(Margin, ProfileSheet.Y + Margin), window - new Vector2(Margin));
    }

    public static bool HasRoomBesideProfile(Vector2 screen) => WindowOf(screen).X > ProfileSheet.X * AnchoredRect.MaxStretch;

    /// <summary>The part of the window's height that a viewer's title covers above somebody in the middle. None in a wide window, where it ends beside them.</summary>
    public static float TitleAbove(Vector2 screen)
    {
        var window = WindowOf(screen);
        return window.X / 2 < ViewersTitle.X + HalfPerson ? ViewersTitle.Y / window.Y : 0;
    }

    /// <summary>Where the lower left corner of a card stands above the chat. Null if it would cover somebody in the middle.</summary>
    public static Vector2? FindPlaceAboveChat(Vector2 screen, float cardWidth) =>
        ChatLeft + cardWidth + HalfPerson < WindowOf(screen).X / 2 ? new(ChatLeft, ChatHeight + Margin) : null;

    private static Rect AreaAboveChat(Vector2 window) =>
        Part(window, new(Margin, ChatHeight + Margin), new(window.X - Margin, window.Y - TitleHeight));

    private static Rect Part(Vector2 window, Vector2 min, Vector2 max)
    {
        var corner = min / window;
        var size = (max - min) / window;
        return new Rect(corner.X, corner.Y, size.X, size.Y);
    }

    private static Vector2 WindowOf(Vector2 screen) => screen / Canvas.ScaleInWindow(screen, SmallestWindow);
}
