namespace Tesmira.Worlds;

/// <summary>Where the developers' menu finds the running room; empty while none runs.</summary>
public sealed class RoomDebugHolder
{
    public RoomDebug? RoomDebug { get; set; }
}

/// <summary>Copies the room to the clipboard as a showroom, and pastes one back. That is how showrooms are made.</summary>
public sealed class RoomDebug : Component
{
    [Authored]
    private readonly RoomController _roomController;

    [Inject]
    private readonly RoomDebugHolder _holder;

    /// <summary>A bare array of placements becomes a showroom.</summary>
    public static string ConvertBigQueryJsonIfNeeded(string json) => json.Trim() is ['[', ..] array ? $$"""{"placements":{{array}}}""" : json.Trim();

    public void CopyShowroomJson() => App.Input.Clipboard = RoomJson.Write(_roomController.DebugCreateShowroomPlacements(), indented: true);

    /// <summary>False, and the room stays as it is, when the clipboard holds no showroom.</summary>
    public bool PasteShowroomJson()
    {
        if (RoomShowroomPlacements.Parse(ConvertBigQueryJsonIfNeeded(App.Input.Clipboard)) is not { } showroom)
            return false;
        _roomController.DebugLoadShowroomPlacementsAsync(showroom).Forget();
        return true;
    }

    protected override void OnCreate() => _holder.RoomDebug = this;

    protected override void OnDestroy() => _holder.RoomDebug = null;
}
