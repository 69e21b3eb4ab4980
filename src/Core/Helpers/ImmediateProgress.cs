namespace Tesmira.Core;

/// <summary>Reports at once, not in a later frame as <see cref="Progress{T}"/> does.</summary>
public sealed class ImmediateProgress<T>(Action<T> take) : IProgress<T>
{
    void IProgress<T>.Report(T value) => take(value);
}
