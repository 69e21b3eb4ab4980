void main()
{
    Put(MeshPoint());
}
