/*
 * Shows damage numbers and recycles their objects. The provider builds one pool at the first
 * request and fills it with ten idle numbers. A caller rents a number, calls Pop to show and
 * animate it, and returns it afterwards, which hides it until the next Pop.
 */
namespace Tesmira.Fishing;

/// <summary>A number that pops, the larger the more damage it stands for.</summary>
public sealed class FishDamageUIModel : Component
{
    [Authored]
    private readonly TextGraphic _damageText;

    public void Pop(long damage, float scale)
    {
        var peak = VodoMathUtility.CalcDamageEffectType(damage) switch
        {
            DamageEffectType.Small => 1,
            DamageEffectType.Middle => 1.2f,
            DamageEffectType.High => 1.4f,
            _ => 1.7f,
        };
        _damageText.Text = $"{damage}";
        Owner.LocalScale = new(0.2f * scale);
        Owner.Active = true;
        // With a peak of 1.4 and a scale of 0.7, the number grows from 0.14 to 0.98, then settles
        // at 0.84.
        Owner.ScaleTo(new(peak * scale), 0.3f).Then(() => Owner.ScaleTo(new((peak - 0.2f) * scale), 0.1f).Delay(0.05f));
    }
}

public sealed class DamageUIObjectPool(SceneObject parent, FishDamageUIModel template)
{
    private readonly Stack<FishDamageUIModel> _idle = [];

    public void Preload(int count)
    {
        while (_idle.Count < count)
            Return(template.Copy(parent));
    }

    /// <summary>
    /// An empty pool makes another copy, so more than the preloaded ten can be out at once.
    /// </summary>
    public FishDamageUIModel Rent() => _idle.TryPop(out var number) ? number : template.Copy(parent);

    /// <summary>
    /// Return a number only once per rent: pushed twice, it would go to two renters.
    /// </summary>
    public void Return(FishDamageUIModel number)
    {
        number.Owner.Active = false;
        _idle.Push(number);
    }
}

/// <summary>Makes its pool at the first hit: most fish swim by untouched.</summary>
public sealed class DamageUIObjectPoolProvider : Component
{
    private const int PreLoadCount = 10;

    [Authored]
    private readonly FishDamageUIModel _damageObj;
    private DamageUIObjectPool? _objectPool;

    public DamageUIObjectPool GetObjectPool()
    {
        if (_objectPool is null)
        {
            _objectPool = new(Owner, _damageObj);
            _objectPool.Preload(PreLoadCount);
        }
        return _objectPool;
    }
}
