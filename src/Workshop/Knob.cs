namespace Tesmira.Workshop;

/// <summary>A value that one turns while looking.</summary>
/// <param name="Line">The line of the source that would keep the value, if there is one.</param>
internal abstract record Knob(string Name, Func<string>? Line);

internal sealed record NumberKnob(string Name, ReactiveProperty<float> Value, float Min, float Max, Func<string>? Line) : Knob(Name, Line);

internal sealed record SwitchKnob(string Name, ReactiveProperty<bool> Value) : Knob(Name, Line: null);

internal sealed record ChoiceKnob(string Name, ReactiveProperty<string> Value, IReadOnlyList<string> Choices) : Knob(Name, Line: null);
