namespace Tesmira.Fishing;

/// <summary>Holds the screens that the owner shows viewers. Where they would cover the whole picture, they are small, and people and sea stay in view.</summary>
public sealed class ViewerBoard : Component
{
    private const float SmallScale = 0.55f;

    protected override void OnCreate() =>
        App
            .Frame.Watch(static () => ModalBG.IsBesideScene)
            .Subscribe(isBeside => Owner.LocalScale = isBeside ? Vector3.One : new(SmallScale, SmallScale, 1))
            .AddTo(this);
}
