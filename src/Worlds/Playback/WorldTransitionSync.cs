/*
 * Fades the screen out and in, and sends the owner's fades to the other devices. Fade handles
 * local requests and SetData received ones, and both end in Apply, which starts a transition only
 * when the faded state changes. _ownerState is kept on guests' devices too, though they don't show
 * it, so that it is at hand if they stop being members.
 */
namespace Tesmira.Worlds;

/// <summary>A screen fade. Each member has their own; viewers see the owner's.</summary>
public sealed class WorldTransitionSync : WorldSyncMonoBehaviour
{
    [Authored]
    private readonly TransitionBase _transition;

    private Protobuf.WorldFadeSyncData _ownerState = new();
    private bool _isFadedOut;
    private bool _isDirty;

    public override bool IsDirty => _isDirty;

    protected override string SyncTypeTag => "wts";

    public void FadeOut(float durationSeconds) => Fade(new() { IsFadedOut = true, Duration = durationSeconds });

    public void FadeIn(float durationSeconds) => Fade(new() { Duration = durationSeconds });

    public override void OnInitialized(byte[]? latestData)
    {
        // Whoever becomes a member starts with a clear screen, as an empty state isn't faded out;
        // whoever is none gets the owner's state.
        MatchManager.MeAsReactiveProperty.Subscribe(me => Apply(me is null ? _ownerState : new())).AddTo(this);
        SetData(latestData ?? []);
    }

    public override byte[] GetData() => _ownerState.ToByteArray();

    public override void SetData(byte[] data)
    {
        _ownerState = Protobuf.WorldFadeSyncData.Parser.ParseFrom(data);
        // The role is null for a viewer, who has no member.
        if (MatchManager.Me?.Role is null or WorldMatchMemberRole.Owner)
            Apply(_ownerState);
    }

    public override void ClearIsDirty() => _isDirty = false;

    private void Fade(Protobuf.WorldFadeSyncData state)
    {
        if (MatchManager.Me is not { } me)
            return;
        if (me.Role == WorldMatchMemberRole.Owner)
        {
            _ownerState = state;
            _isDirty = true;
        }
        Apply(state);
    }

    private void Apply(Protobuf.WorldFadeSyncData state)
    {
        // A second FadeOut with another duration doesn't restart the fade here, but the owner
        // still stores and sends the new duration.
        if (state.IsFadedOut == _isFadedOut)
            return;
        var seconds = WorldWire.Checked(state.Duration);
        _isFadedOut = state.IsFadedOut;
        if (_isFadedOut)
            _transition.FadeOutAsync(null, Lifetime, seconds).Forget();
        else
            _transition.FadeInAsync(null, Lifetime, seconds).Forget();
    }
}
