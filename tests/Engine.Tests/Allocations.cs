/// <summary>Bytes that steady work allocates.</summary>
internal static class Allocations
{
    /// <summary>
    /// Runs up to ten rounds, until one allocates nothing, and returns the least that a round has allocated. Now and then the runtime
    /// allocates by itself, when it recompiles code that runs often.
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
