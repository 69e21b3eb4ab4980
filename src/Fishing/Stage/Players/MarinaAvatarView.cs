/*
 * Stages the arrival and departure of avatars on deck and holds bodies and shadows at their seats.
 * OnPlayerEnter runs the whole entrance, while for a departure PlayEffectOnExit plays the farewell
 * and OnPlayerExit then updates the seats. Both ways lead to AdjustAvatarLocation, which rebuilds
 * the table of bodies by seat. FollowSeats reads that table in every late update, so a body
 * missing from it is no longer moved.
 */
namespace Tesmira.Fishing;

/// <summary>Lets avatars appear and vanish in a sparkle, and keeps each one and its shadow at its seat on the deck.</summary>
public sealed class MarinaAvatarView : Component
{
    public const int MaxAvatarNum = 4;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    [Inject]
    private readonly BoatManager _boatManager;

    [Inject]
    private readonly VodoAvatarController _avatars;

    [Authored(Count = MaxAvatarNum)]
    private readonly List<SceneObject> _avatarShadow = [];

    [Authored]
    private readonly ObjectTemplate _spawnEffect;

    [Authored]
    private readonly float _timeToAvatarSpawn = 1.5f;

    private readonly Subject<string> _entered = new();

    /// <summary>The bodies on deck, by seat.</summary>
    private readonly SceneObject?[] _bodies = new SceneObject?[MaxAvatarNum];

    public Observable<string> OnPlayerEntered => _entered;

    public async Task OnPlayerEnter(string pumloId)
    {
        // Waits until nobody is leaving, so that an entrance doesn't overlap an exit.
        await App.Frame.Until(() => !_playerAvatars.GetIsPlayerExiting(), Lifetime);
        if (_boatManager.GetAvatarLocators().ElementAtOrDefault(_playerManager.GetPlayerSlotNum(pumloId)) is not { } seat)
        {
            // Without a seat there is nowhere to put the sparkle, so the avatar just appears, with
            // no greeting and no OnPlayerEntered.
            _playerAvatars.ShowAvatar(pumloId);
            return;
        }
        PlaySpawnEffect(seat.Position);
        await App.Frame.Delay(_timeToAvatarSpawn, Lifetime);
        _playerAvatars.ShowAvatar(pumloId);
        // Comes after ShowAvatar, because the shadow is switched on only for an avatar that is
        // visible.
        AdjustAvatarLocation();
        PlayGreeting(pumloId);
        _entered.OnNext(pumloId);
    }

    public async Task PlayEffectOnExit(string pumloId, SceneObject body)
    {
        // Read before the waits, so the sparkle appears where the avatar stood when the exit
        // began.
        var position = body.Position;
        PlayGreeting(pumloId);
        await App.Frame.Delay(1, Lifetime);
        PlaySpawnEffect(position);
        await App.Frame.Delay(2, Lifetime);
    }

    public void OnPlayerExit() => AdjustAvatarLocation();

    public void AdjustAvatarLocation()
    {
        // Emptied first, so that the seat of somebody who has left doesn't keep the old body or
        // shadow.
        Array.Clear(_bodies);
        _avatarShadow.ForEach(static shadow => shadow.Active = false);
        foreach (var id in _playerAvatars.MakeAvatarList(true).Select(static avatar => avatar.PumloId))
        {
            // Only slots 0 to 3 have a place in the arrays; a player with -1 or 4 is passed over.
            if (_playerManager.GetPlayerSlotNum(id) is not (>= 0 and < MaxAvatarNum and var seat))
                continue;
            _bodies[seat] = _playerAvatars.GetAvatarControllerTransformByPumloId(id);
            _avatarShadow[seat].Active = _playerAvatars.GetAvatarVisibility(id);
        }
        // Places everybody at once instead of leaving them out of position until the next late
        // update.
        FollowSeats();
    }

    /// <summary>Every frame, because the boat rocks.</summary>
    protected override void OnLate() => FollowSeats();

    private void FollowSeats()
    {
        var seats = _boatManager.GetAvatarLocators();
        // Bodies beyond the number of locators are left where they are, so a boat with two seats
        // moves only the first two.
        for (var i = 0; i < Math.Min(_bodies.Length, seats.Count); i++)
            if (_bodies[i] is var body && body != null)
            {
                FishingPlayerBehaviourController.SetPlayerTransformAtAvatarLocator(body, seats[i], Vector3.Zero);
                _avatarShadow[i].Position = seats[i].Position;
            }
    }

    private void PlaySpawnEffect(Vector3 position)
    {
        var effect = _spawnEffect.Create(Owner);
        effect.Position = position;
        // The effect must outlast the wait before the avatar shows: with the default of 1.5 it
        // lives for 3, half of that after the avatar appears.
        effect.Destroy(_timeToAvatarSpawn + 1.5f);
        _soundManager.PlaySE(VodoSoundNames.SeAvatarAppearance01);
    }

    private void PlayGreeting(string pumloId)
    {
        var greeting = VodoAnimationName.GetRandomMarinaGreetingAnimation(_playerAvatars.GetAnimationType(pumloId));
        _avatars.PlayAnimation(pumloId, greeting, forcePlay: false, isShare: false);
    }
}
