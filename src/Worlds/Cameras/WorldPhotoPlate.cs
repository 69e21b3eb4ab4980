namespace Tesmira.Worlds;

/// <summary>Whoever stops on it turns to the photo camera, and all stand side by side.</summary>
public sealed class WorldPhotoPlate : WorldTriggerItemBase
{
    private const float Spacing = 0.62f;
    private const int RowLength = 4;

    private readonly List<WorldPlayer> _players = [];

    [Authored]
    private readonly SceneObject _photoCamera;

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        // A tap on the camera lets whoever stands here enter again.
        var wasHere = _players.Remove(player);
        _players.Add(player);
        LineUp();
        // Only their own device knows of the tap.
        if (wasHere)
            return;
        // The countdown begins again: on all devices at the same moment, and with time for the newcomer to take their place.
        _photoCamera.Active = false;
        _photoCamera.Active = true;
    }

    protected override void OnTriggerExited(WorldPlayer player)
    {
        _players.Remove(player);
        player.PhotoPose = null;
        LineUp();
    }

    /// <summary>Each device leads its own user's avatar to its place, so all must agree on the order.</summary>
    private void LineUp()
    {
        _players.Sort(static (one, other) => one.Member!.MemberId - other.Member!.MemberId);
        var back = Vector3.Normalize((Owner.Position - _photoCamera.Position) with { Y = 0 });
        var side = Vector3.Cross(back, Vector3.UnitY);
        for (var i = 0; i < _players.Count; i++)
        {
            var (row, place) = Math.DivRem(i, RowLength);
            var lastPlace = Math.Min(_players.Count - row * RowLength, RowLength) - 1;
            var offset = (place - lastPlace / 2f) * side + row * back;
            _players[i].PhotoPose = (Owner.Position + Spacing * offset, _photoCamera);
        }
    }
}
