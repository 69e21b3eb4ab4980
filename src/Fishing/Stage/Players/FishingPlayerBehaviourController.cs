namespace Tesmira.Fishing;

/// <summary>Keeps every avatar at its place on the rocking boat, and raises the player who is celebrated.</summary>
public sealed class FishingPlayerBehaviourController(PlayerManager playerManager, PlayerAvatars playerAvatars, BoatManager boatManager) : IDisposable
{
    private const float StoolFactor = 1.3f;
    private const float MaxStoolHeight = 0.4f;

    private readonly Dictionary<string, float> _stoolHeights = [];
    private readonly HashSet<string> _raised = [];
    private readonly SerialDisposable _placeSubscription = new();
    private List<MultiGameAvatar> _avatars = [];
    private int[] _seats = [];

    public static void SetPlayerTransformAtAvatarLocator(SceneObject body, SceneObject avatarLocator, Vector3 positionOffset)
    {
        body.Position = avatarLocator.Position + positionOffset;
        body.Rotation = avatarLocator.Rotation;
    }

    /// <summary>Places the avatars after the boat's animation, so that their feet don't lag behind the deck.</summary>
    public void Initialize() => _placeSubscription.Disposable = boatManager.BoatObjects!.Owner.Each(Stage.Late, -1).Subscribe(_ => Place());

    public void SetStoolHeightEnable(string pumloId, bool isEnable)
    {
        if (isEnable)
            _raised.Add(pumloId);
        else
            _raised.Remove(pumloId);
    }

    public void Dispose() => _placeSubscription.Disposable = null;

    private void Place()
    {
        var avatars = playerAvatars.MakeAvatarList(isUpdate: false);
        if (avatars != _avatars)
        {
            // A new list means that somebody has joined, or has completely left. Until then everybody keeps their seat.
            _avatars = avatars;
            _seats = [.. avatars.Select(avatar => playerManager.GetPlayerSlotNum(avatar.PumloId))];
        }
        var locators = boatManager.GetAvatarLocators();
        for (var i = 0; i < avatars.Count; i++)
            if (avatars[i] != null && !playerAvatars.IsExiting(avatars[i].PumloId) && locators.ElementAtOrDefault(_seats[i]) is { } seat)
                SetPlayerTransformAtAvatarLocator(avatars[i].Avatar.Owner, seat, Vector3.UnitY * StoolHeightOf(avatars[i]));
    }

    private float StoolHeightOf(MultiGameAvatar avatar)
    {
        if (!_raised.Contains(avatar.PumloId))
            return 0;
        if (!_stoolHeights.TryGetValue(avatar.PumloId, out var height))
        {
            height = Math.Clamp(StoolFactor * avatar.Avatar.Controller.GetStoolHeight(), 0, MaxStoolHeight);
            _stoolHeights[avatar.PumloId] = height;
        }
        return height;
    }
}
