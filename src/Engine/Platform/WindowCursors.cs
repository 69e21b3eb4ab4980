using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>The system's own pictures of the mouse pointer.</summary>
internal sealed unsafe class WindowCursors
{
    private readonly Dictionary<PointerShape, nint> _cursors = [];
    private PointerShape _shown;

    /// <summary>Called in every frame, so only changes are passed on to the system.</summary>
    public void Show(PointerShape shape)
    {
        if (shape == _shown)
            return;
        _shown = shape;
        if (!_cursors.TryGetValue(shape, out var cursor))
            _cursors[shape] = cursor = (nint)SDL_CreateSystemCursor(KindOf(shape));
        SDL_SetCursor((SDL_Cursor*)cursor);
    }

    private static SDL_SystemCursor KindOf(PointerShape shape) =>
        shape switch
        {
            PointerShape.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
            PointerShape.Text => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
            PointerShape.Move => SDL_SystemCursor.SDL_SYSTEM_CURSOR_MOVE,
            _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT,
        };
}
