using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>The bones of everything that a camera draws, uploaded at once: changing them between draw calls would stall the graphics card.</summary>
internal sealed class BoneBuffer(GpuContext gpu)
{
    /// <summary>The alignment of each item's bones in the uniform buffer, in matrices; no card asks for more.</summary>
    private const int Step = 4;

    private readonly GpuHandle _buffer = new(gpu, GpuKind.Buffer, gpu.Gl.GenBuffer());
    private readonly Dictionary<Matrix4x4[], int> _firsts = new(ReferenceEqualityComparer.Instance);
    private Matrix4x4[] _all = new Matrix4x4[1024];
    private int _bound;

    public unsafe void Send(List<DrawItem> items)
    {
        _firsts.Clear();
        _bound = -1;
        var count = 0;
        foreach (ref readonly var item in CollectionsMarshal.AsSpan(items))
        {
            if (item.Bones is null || !_firsts.TryAdd(item.Bones, count))
                continue;
            // A shader's bone block always spans MaxBones matrices, so the buffer must reach that far past each item's first.
            if (_all.Length < count + item.Bones.Length + MeshBuffers.MaxBones)
                Array.Resize(ref _all, _all.Length * 2);
            item.Bones.CopyTo(_all, count);
            count += (item.Bones.Length + Step - 1) / Step * Step;
        }
        if (count == 0)
            return;
        var sent = _all.AsSpan(0, count + MeshBuffers.MaxBones);
        gpu.Counts.BytesUploaded += sent.Length * sizeof(Matrix4x4);
        gpu.Gl.BindBuffer(BufferTargetARB.UniformBuffer, _buffer.Id);
        gpu.Gl.BufferData<Matrix4x4>(BufferTargetARB.UniformBuffer, sent, BufferUsageARB.StreamDraw);
    }

    public unsafe void Bind(Matrix4x4[] bones)
    {
        var first = _firsts[bones];
        if (_bound == first)
            return;
        _bound = first;
        gpu.Gl.BindBufferRange(
            BufferTargetARB.UniformBuffer,
            ShaderProgram.BoneBlock,
            _buffer.Id,
            first * sizeof(Matrix4x4),
            (nuint)(MeshBuffers.MaxBones * sizeof(Matrix4x4))
        );
    }
}
