/// <summary>Bytes that steady work allocates.</summary>
internal static class Allocations
{
    /// <summary>
    /// Runs the work until a round allocates nothing, and returns the least of ten. Now and then the runtime allocates by itself,
    /// when it compiles what runs often once more.
    /// </summary>
    public static long Of(Action round)
    {
        var least = long.MaxValue;
        for (var i = 0; i < 10 && least > 0; i++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            round();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return least;
    }
}
