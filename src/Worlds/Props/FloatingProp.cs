namespace Tesmira.Worlds;

/// <summary>Keeps a balloon upright and at the same side of its holder, however the hand turns: it would swing before the face.</summary>
public sealed class FloatingProp : Component
{
    protected override void OnStart() =>
        Owner.Each(Stage.Late).Subscribe(_ => Owner.Rotation = Owner.GetAbove<WorldPlayer>()!.Owner.Rotation).AddTo(this);
}
