/*
 * Ties a player's id to an avatar and tracks whether its character exists. Setup has to come
 * before LoadAvatar, which loads by the stored id and relies on the subscriptions made there to
 * raise IsReady. From then on the avatar's construct and deconstruct events drive IsReady and the
 * cached animator.
 */
namespace Tesmira.Features;

/// <summary>One player's avatar in a game. The game moves and turns it.</summary>
public sealed class MultiGameAvatar : Component
{
    private readonly ReactiveProperty<bool> _isReady = new();
    private Animator? _animator;

    [Authored]
    public AvatarModerator Avatar { get; private set; }

    /// <summary>Whether a character is built and shown.</summary>
    public ReadOnlyReactiveProperty<bool> IsReady => _isReady;
    public string PumloId { get; set; } = "";

    /// <summary>Null without a character; each new character has another.</summary>
    public Animator? Animator
    {
        get
        {
            // Looked up on first use and again after each rebuild; hidden characters are searched
            // too.
            if (_animator == null)
                _animator = _isReady.Value ? Avatar.Loader.AvatarParts.GetBelow<Animator>(inactiveToo: true) : null;
            return _animator;
        }
    }

    public void Setup(string pumloId, IAvatarSource avatarSource)
    {
        PumloId = pumloId;
        Avatar.SetSource(avatarSource);
        Avatar
            .OnBeforeAvatarDeconstruct.Subscribe(_ =>
            {
                // Cleared before IsReady changes, so that a subscriber who reads Animator on that
                // change gets null and not the old character's.
                _animator = null;
                _isReady.Value = false;
            })
            .AddTo(this);
        Avatar.OnAvatarConstructed.Subscribe(_ => _isReady.Value = true).AddTo(this);
    }

    public void LoadAvatar() => Avatar.ReloadAvatarDirect(PumloId);

    public void SetPosition(float x, float y, float z) => Owner.Position = new Vector3(x, y, z);

    public void SetAngle(float x, float y, float z) => Owner.Angles = new Vector3(x, y, z);

    public void Show() => Avatar.SetVisibility(true);

    public void Hide() => Avatar.SetVisibility(false);

    protected override void OnDestroy() => Avatar.Release();

    public sealed class Factory : Factory<MultiGameAvatar>;
}
