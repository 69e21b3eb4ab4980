/*
 * Keeps returned bubble effects on a stack for reuse, and copies the template when a rental finds
 * none free.
 */
namespace Tesmira.Fishing;

public sealed class BubbleEffectModel : Component
{
    [Authored]
    public SceneObject Effect { get; private set; }
}

/// <summary>Lends copies of a bubble effect. Showing one is up to the borrower.</summary>
public sealed class BubbleEffectObjectPool(SceneObject parent, BubbleEffectModel effectObject)
{
    private readonly Stack<BubbleEffectModel> _free = [];

    public void Preload(int count)
    {
        // Counts only the free copies, so those on loan don't reduce what is made.
        while (_free.Count < count)
            Return(effectObject.Copy(parent));
    }

    public BubbleEffectModel Rent() => _free.TryPop(out var effect) ? effect : effectObject.Copy(parent);

    public void Return(BubbleEffectModel effect)
    {
        effect.Effect.Active = false;
        _free.Push(effect);
    }
}
