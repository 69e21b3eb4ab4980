namespace Tesmira.Worlds;

/// <summary>Runs a chain of actions when the user taps one of the colliders below it.</summary>
public sealed class RoomFurnitureTapDispatcher : WorldActionDispatcher
{
    [Authored]
    private readonly WorldAction _action;

    public void Tap() => Dispatch(_action);
}
