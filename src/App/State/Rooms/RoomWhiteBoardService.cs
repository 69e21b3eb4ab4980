/*
 * Gives each board in the room its own canvas, which draws into a render target of the board's
 * size that the board shows as its texture. The dictionary ties boards to canvases, and the last
 * text is kept so that a board added later shows it too. A board must be removed to free its
 * target and canvas. Reset does so for all, empties the text and only then emits OnReset.
 */
namespace Tesmira.Features;

public interface IRoomWhiteBoardItem
{
    void SetTexture(Texture texture);

    /// <summary>In pixels.</summary>
    (int Width, int Height) GetSize();
}

/// <summary>Draws the text of the live's whiteboard for the boards that stand in the room.</summary>
public sealed class RoomWhiteBoardService
{
    private readonly Dictionary<IRoomWhiteBoardItem, Canvas> _canvases = [];
    private readonly Subject<Unit> _onReset = new();
    private string _lastText = "";

    public Observable<Unit> OnReset => _onReset;

    /// <summary>Lets the user write on the live's whiteboard. Null for all but the live's owner.</summary>
    public Action? Write { get; set; }

    public void AddWhiteBoard(IRoomWhiteBoardItem item)
    {
        if (_canvases.ContainsKey(item))
            throw new InvalidOperationException("This whiteboard has been added already.");
        var canvas = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Room/WhiteBoardPage")!.Create(null).Require<Canvas>();
        _canvases[item] = canvas;
        var (width, height) = item.GetSize();
        canvas.Target = new RenderTarget(width, height);
        item.SetTexture(canvas.Target);
        // The new canvas must be in the dictionary by now, or it would miss the text.
        UpdateText(_lastText);
    }

    public void RemoveWhiteBoard(IRoomWhiteBoardItem item)
    {
        // Removing an unknown board does nothing, so a second removal is harmless.
        if (!_canvases.Remove(item, out var canvas) || canvas == null)
            return;
        canvas.Target!.Destroy();
        canvas.Owner.Destroy();
    }

    public void UpdateText(string text)
    {
        _lastText = text;
        foreach (var canvas in _canvases.Values)
            canvas.Owner.GetBelow<TextGraphic>()!.Text = text;
    }

    public void Clear() => UpdateText("");

    public void Reset()
    {
        // Walks a copy of the keys, because RemoveWhiteBoard takes entries out of the dictionary.
        _canvases.Keys.ToList().ForEach(RemoveWhiteBoard);
        Clear();
        _onReset.OnNext(default);
    }
}
