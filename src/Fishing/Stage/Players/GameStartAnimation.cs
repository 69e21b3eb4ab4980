/*
 * Plays an appearance pose for one player at each clip event, then returns that player to idle.
 * Initialize must run first: it resets the counter and takes the list of players that the poses
 * use.
 */
namespace Tesmira.Fishing;

/// <summary>Lets the players strike a pose one after another as the boat arrives.</summary>
public sealed class GameStartAnimation : Component
{
    /// <summary>Indices in the list of players, in the order in which they pose.</summary>
    private static readonly int[] AnimationOrder = [1, 3, 0, 2];

    private List<string> _pumloIds = [];
    private int _animationCount;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    [Inject]
    private readonly VodoAvatarController _avatars;

    public void Initialize()
    {
        _animationCount = 0;
        _pumloIds = _playerManager.GetExistsPlayersPumloIds();
        _pumloIds.ForEach(id => _avatars.PlayIdleAnimation(id, forcePlay: true, isSelfPlay: false));
    }

    /// <summary>
    /// The pose isn't awaited, so the next event can start another player's pose while this one
    /// still runs.
    /// </summary>
    [ClipEvent]
    public void StartAnimation()
    {
        PlayGameStartAnimation(_animationCount).Forget();
        _animationCount++;
    }

    public async Task PlayGameStartAnimation(int slot)
    {
        // Places without a player are skipped but still use up an event. With two players the four
        // events pose index 1, nobody, index 0 and nobody.
        if (slot >= AnimationOrder.Length || _pumloIds.ElementAtOrDefault(AnimationOrder[slot]) is not { } id)
            return;
        var appearances = _playerAvatars.GetAvatarOriginal(id) switch
        {
            Original.F001 => VodoAnimationName.AppearancesF,
            Original.M001 => VodoAnimationName.AppearancesM,
            _ => VodoAnimationName.Appearances,
        };
        await _avatars.PlayAnimationAsync(id, VodoAnimationName.GetRandomAnimationName(appearances), forcePlay: false, isShare: false);
        // The cast drops the fraction, so a length of 2.7 waits for 2.
        await App.Frame.Delay((int)_avatars.GetCurrentAnimationLength(id), Lifetime);
        _avatars.PlayAnimation(id, VodoAnimationName.Idle, forcePlay: false, isShare: true);
    }
}
