namespace Tesmira.Features;

/// <summary>The background that an avatar wears is only seen in the studio. Whoever prepares a live elsewhere sees a plain one.</summary>
public sealed class LivePrepareBackground : IAvatarStateHolder
{
    public ReactiveProperty<bool> IsPlain { get; } = new();
    public bool IsActive => IsPlain.Value;
    public bool ShouldHideBackground => true;
    public Observable<string> OnUpdated => IsPlain.Select(static _ => "LivePrepareBackground");
}
