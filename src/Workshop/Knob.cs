namespace Tesmira.Workshop;

/// <summary>A value that can be changed while looking at the piece.</summary>
internal abstract record Knob(string Name)
{
    public ReactiveProperty<bool> IsEnabled { get; } = new(true);
}

internal sealed record NumberKnob(string Name, ReactiveProperty<float> Value, float Min, float Max, bool IsWhole) : Knob(Name)
{
    /// <summary>Emits the value whenever the user presses or moves the slider. <see cref="Value"/> can also follow what the piece shows.</summary>
    public Subject<float> Touched { get; } = new();
}

internal sealed record SwitchKnob(string Name, ReactiveProperty<bool> Value) : Knob(Name);

internal sealed record ChoiceKnob(string Name, ReactiveProperty<string> Value, IReadOnlyList<string> Choices) : Knob(Name);
