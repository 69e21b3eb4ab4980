namespace Engine;

/// <summary>The current values of a controller's parameters; all are kept as numbers.</summary>
internal sealed class AnimatorParameters(AnimatorRules rules)
{
    private readonly float[] _values = [.. rules.Parameters.Select(parameter => parameter.Value)];

    public ReadOnlySpan<float> Values => _values;

    /// <summary>An unknown parameter reads 0 and ignores the write, so that one piece of code can serve many controllers.</summary>
    public float this[NameHash parameter]
    {
        get => rules.IndexOf(parameter) is >= 0 and var index ? _values[index] : 0;
        set
        {
            if (rules.IndexOf(parameter) is >= 0 and var index)
                _values[index] = value;
        }
    }

    /// <summary>Returns true if all conditions hold, and resets their triggers then.</summary>
    public bool Take(IReadOnlyList<AnimatorCondition> conditions)
    {
        for (var i = 0; i < conditions.Count; i++)
            if (!conditions[i].Holds(_values))
                return false;
        for (var i = 0; i < conditions.Count; i++)
            if (rules.Parameters[conditions[i].Parameter].Kind == ParameterKind.Trigger)
                _values[conditions[i].Parameter] = 0;
        return true;
    }
}
