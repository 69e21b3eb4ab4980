namespace Tesmira.Avatars;

/// <summary>What an avatar plays: at most one animation on each layer.</summary>
public sealed class AnimationMap
{
    private readonly OrderedDictionary<AvatarAnimationLayer, AnimationParameterWithState> _dict = [];
    private readonly Subject<AnimationParameter> _onRemove = new();

    /// <summary>Emits each animation after its removal from the map.</summary>
    public Observable<AnimationParameter> OnRemove => _onRemove;

    public bool IsPlaying(AvatarAnimationLayer layer) => _dict.ContainsKey(layer);

    /// <summary>Appends the layers on which an animation is playing.</summary>
    public void GetAnimationLayersNonAlloc(List<AvatarAnimationLayer> layers)
    {
        for (var i = 0; i < _dict.Count; i++)
            layers.Add(_dict.GetAt(i).Key);
    }

    /// <summary>A copy, so that a loop over it may stop animations.</summary>
    public IReadOnlyList<AnimationParameterWithState> GetAnimations() => [.. _dict.Values];

    public bool TryGetAnimation(AvatarAnimationLayer layer, out AnimationParameterWithState animation) => _dict.TryGetValue(layer, out animation);

    /// <summary>Does nothing if the layer is already playing something.</summary>
    public void Add(AvatarAnimationState state, AnimationParameter? animation)
    {
        if (animation != null)
            _dict.TryAdd(animation.TargetLayer, new AnimationParameterWithState(state, animation));
    }

    public void Remove(AvatarAnimationLayer layer)
    {
        if (_dict.Remove(layer, out var removed))
            _onRemove.OnNext(removed.Animation);
    }
}
