namespace Tesmira.Worlds;

/// <summary>The mouse brings a piece from the panel into the room. The piece may finish loading only after the button was released.</summary>
public sealed class RoomFurnitureDrag(RoomFurnitureInventoryItemModel item, Vector2 pressedAt)
{
    public RoomFurnitureInventoryItemModel Item => item;

    /// <summary>Of the pointer on the screen; after the end, where the button was released.</summary>
    public Vector2 Position { get; private set; } = pressedAt;

    /// <summary>From the camera through the pointer. The camera may move on after the end.</summary>
    public Ray Ray { get; private set; }
    public bool IsHeld { get; private set; } = true;

    /// <summary>Call it in every frame while <see cref="IsHeld"/>.</summary>
    public void Follow(Camera camera)
    {
        if (App.Input.Touches is [{ IsMouse: true } touch])
            Position = touch.Position;
        Ray = camera.RayThrough(Position);
        IsHeld = App.Input.Touches is [{ IsMouse: true, Phase: not (TouchPhase.Ended or TouchPhase.Cancelled) }];
    }
}
