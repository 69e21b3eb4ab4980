using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Measures how long the GPU takes to draw a frame. The result is read some frames later, since waiting would hold up the frame.</summary>
internal sealed class GpuTimer
{
    private const int FramesInFlight = 4;

    private readonly GL _gl;
    private readonly uint[] _queries = new uint[FramesInFlight];
    private int _begunCount;
    private int _readCount;

    public GpuTimer(GpuContext gpu)
    {
        _gl = gpu.Gl;
        for (var i = 0; i < FramesInFlight; i++)
            _queries[i] = _gl.GenQuery();
    }

    /// <summary>Of the latest frame whose result has arrived.</summary>
    public double Seconds { get; private set; }

    public void Begin()
    {
        while (_readCount < _begunCount && Read(_queries[_readCount % FramesInFlight]))
            _readCount++;
        // If the GPU is too far behind, the oldest query is reused and its result is lost.
        _readCount = Math.Max(_readCount, _begunCount - FramesInFlight + 1);
        _gl.BeginQuery(QueryTarget.TimeElapsed, _queries[_begunCount++ % FramesInFlight]);
    }

    public void End() => _gl.EndQuery(QueryTarget.TimeElapsed);

    private bool Read(uint query)
    {
        if (_gl.GetQueryObject(query, QueryObjectParameterName.ResultAvailable) == 0)
            return false;
        _gl.GetQueryObject(query, QueryObjectParameterName.Result, out ulong nanoseconds);
        Seconds = nanoseconds / 1e9;
        return true;
    }
}
